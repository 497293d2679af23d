// The page's own list of what it loads, in order. The start page, the build and the list of served files are made from it.

/** Its texts come with all others in `translations`; the name is served all the same. */
const ROWS = 'ui/texts/rows'

/**
 * Served name -> its source under `app`, without the ending, and the page global that holds its exports, if it has one.
 * Each module belongs to one script; what several need lies in `ui/common` or `shared`. The build refuses anything else.
 */
const SCRIPTS = {
  'business-date': ['shared/business-date', 'ZRNBusinessDate'],
  presentation: ['shared/presentation', 'ZRNPresentation'],
  languages: ['ui/texts/languages', 'FernLightLanguages'],
  'cloud-storage-locales': [ROWS, 'ZRNCloudStorageLocales'],
  'workspace-storage-ui': ['ui/cloud/workspace-storage', 'ZRNWorkspaceStorageUI'],
  'cloud-cleanup-ui': ['ui/cloud/cleanup', 'ZRNCloudCleanupUI'],
  'cloud-storage-ui': ['ui/cloud/storage', 'ZRNCloudStorageUI'],
  translations: ['ui/texts/translations', null], // it makes `ZRNTranslations` itself
  'expiry-ui': ['ui/company/archived', 'ZRNExpiryUI'],
  'business-ui': ['ui/company/business', 'ZRNBusinessUI'],
  'privacy-ui': ['ui/privacy/privacy', 'ZRNPrivacyUI'],
  finance: ['shared/finance', 'ZRNFinance'],
  tools: ['ui/documents/work-presets', 'ZRNTools'],
  charts: ['shared/charts', 'ZRNCharts'],
  'calculator-core': ['ui/calculators/core', 'ZRNCalcCore'],
  'calculator-locales': [ROWS, null],
  calculator: ['ui/calculators/calculators', 'ZRNCalculator'],
  sole: ['ui/tax/sole-trader', 'ZRNSole'],
  'workflow-ui': ['ui/scripts/workflow', 'ZRNWorkflowUI'],
  'adaptive-ui': ['ui/documents/editor/sections', 'ZRNAdaptiveUI'],
  'bank-ui': ['ui/bank/bank', 'ZRNBankUI'],
  'stage4-ui': ['ui/scripts/users-notebook-background', 'ZRNStage4'],
  'stage6-ui': ['ui/scripts/modes-counters-documents', 'ZRNStage6'],
  'stage5-ui': ['ui/scripts/email-updates-legal', 'ZRNStage5'],
  'help-ui': ['ui/help/help', 'ZRNHelp'],
  'import-locales': [ROWS, null],
  'client-import-ui': ['ui/clients/import', 'ZRNClientImport'],
  'pdf-preview-ui': ['ui/evidence/pdf-preview', 'ZRNPDFPreview'],
  'evidence-ui': ['ui/evidence/evidence', 'ZRNEvidenceUI'],
  'manual-locales': [ROWS, null],
  'stage7-ui': ['ui/appearance/appearance', 'ZRNStage7'],
  'travel-locales': [ROWS, null],
  'travel-ui': ['ui/scripts/travel-history', 'ZRNTravelUI'],
  'form-drafts': ['ui/shell/form-drafts', 'ZRNFormDrafts'],
  'stable-view': ['ui/shell/stable-view', 'ZRNStableView'],
  'exit-choice': ['ui/shell/exit-choice', 'ZRNExitChoice'],
  'viewport-theme': ['ui/shell/viewport-theme', 'ZRNViewportTheme'],
  'trash-ui': ['ui/trash/trash', 'ZRNTrashUI'],
  'window-chrome': ['ui/shell/window-chrome', 'ZRNWindowChrome'],
  'worker-planning-core': ['shared/worker-planning-core', 'ZRNWorkerPlanning'],
  'worker-review': ['ui/staff/review', 'ZRNWorkerReview'],
  'error-messages': ['shared/error-messages', 'ZRNMessages'],
  'money-math': ['shared/money-math', 'ZRNMoney'],
  'finance-locales': [ROWS, null],
  'cost-review': ['shared/cost-review', 'ZRNCostReview'],
  'workspace-review': ['ui/scripts/email-setup-costs', 'ZRNWorkspaceReview'],
  'r67-locales': ['ui/texts/release-67', null], // it makes `ZRNR67Labels` itself
  'product-contacts': ['ui/help/contacts', 'ZRNProductContacts'],
  'team-ui': ['ui/cloud/team', 'ZRNTeamUI'],
  'google-account-ui': ['ui/cloud/sync', 'ZRNGoogleAccount'],
  'google-start106': ['ui/google/start', 'ZRNGoogleStart'],
  'styled-input106': ['ui/shell/text-prompt', 'ZRNInput106'],
  'system-messages': ['ui/shell/system-messages', 'ZRNConfirm'],
  invoice115: ['ui/documents/readiness', 'ZRNInvoice115'],
  compact117: ['ui/shell/compact-navigation', 'ZRNCompactNavigation'],
  'welsh-locales': [ROWS, null],
  'invoice-migration-preview': ['ui/old-invoices/old-invoices', 'ZRNInvoiceMigration'],
  renderer: ['ui/shell/renderer', null], // its `start` makes `ZRNExit`
} as const

const STYLES = {
  'google-start106': 'ui/google/start',
  style: 'ui/style',
  'manual-documents': 'ui/evidence/documents',
  compact117: 'ui/shell/compact-navigation',
} as const

/** By far the largest script. An English first screen does without it, so nothing waits for it but other languages. */
export const LATE = 'translations'

export interface Script {
  name: string
  file: string
  global: string | null
}

export const scripts: readonly Script[] = Object.entries(SCRIPTS).map(([name, [source, global]]) => ({
  name,
  file: `app/${source}.ts`,
  global,
}))

export const styles = Object.entries(STYLES).map(([name, source]) => ({ name, file: `app/${source}.css` }))

/** For computers without Segoe UI. */
export const fonts = ['latin', 'latin-ext', 'cyrillic', 'cyrillic-ext'].map(letters => `inter-${letters}-wght-normal.woff2`)

/** Every file name that the window may ask for. */
export const servedFiles: readonly string[] = [
  'index.html',
  'brand-icon.png',
  ...fonts,
  ...styles.map(style => `${style.name}.css`),
  ...scripts.map(script => `${script.name}.js`),
]
