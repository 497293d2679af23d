// The page's own list of what it loads, in order. The start page, the build and the list of served files are made from it.

/** Scripts: source file under `app`, without its ending -> the page global that holds its exports, if it has one. */
const SCRIPTS = {
  'shared/business-date': 'ZRNBusinessDate',
  'shared/presentation': 'ZRNPresentation',
  'ui/texts/languages': 'FernLightLanguages',
  'ui/cloud/cloud-storage-locales': 'ZRNCloudStorageLocales',
  'ui/cloud/workspace-storage-ui': 'ZRNWorkspaceStorageUI',
  'ui/cloud/cloud-cleanup-ui': 'ZRNCloudCleanupUI',
  'ui/cloud/cloud-storage-ui': 'ZRNCloudStorageUI',
  'ui/texts/translations': null, // it makes `ZRNTranslations` itself
  'ui/records/expiry-ui': 'ZRNExpiryUI',
  'ui/records/business-ui': 'ZRNBusinessUI',
  'ui/privacy/privacy-ui': 'ZRNPrivacyUI',
  'shared/finance': 'ZRNFinance',
  'ui/documents/tools': 'ZRNTools',
  'shared/charts': 'ZRNCharts',
  'ui/calculator/calculator-core': 'ZRNCalcCore',
  'ui/calculator/calculator-locales': null,
  'ui/calculator/calculator': 'ZRNCalculator',
  'ui/tax/sole': 'ZRNSole',
  'ui/workflow/workflow-ui': 'ZRNWorkflowUI',
  'ui/shell/adaptive-ui': 'ZRNAdaptiveUI',
  'ui/bank/bank-ui': 'ZRNBankUI',
  'ui/records/stage4-ui': 'ZRNStage4',
  'ui/shell/stage6-ui': 'ZRNStage6',
  'ui/updates/stage5-ui': 'ZRNStage5',
  'ui/help/help-ui': 'ZRNHelp',
  'ui/clients/import-locales': null,
  'ui/clients/client-import-ui': 'ZRNClientImport',
  'ui/documents/pdf-preview-ui': 'ZRNPDFPreview',
  'ui/evidence/evidence-ui': 'ZRNEvidenceUI',
  'ui/evidence/manual-locales': null,
  'ui/shell/stage7-ui': 'ZRNStage7',
  'ui/travel/travel-locales': null,
  'ui/travel/travel-ui': 'ZRNTravelUI',
  'ui/shell/form-drafts': 'ZRNFormDrafts',
  'ui/shell/stable-view': 'ZRNStableView',
  'ui/shell/exit-choice': 'ZRNExitChoice',
  'ui/shell/viewport-theme': 'ZRNViewportTheme',
  'ui/records/trash-ui': 'ZRNTrashUI',
  'ui/shell/window-chrome': 'ZRNWindowChrome',
  'shared/worker-planning-core': 'ZRNWorkerPlanning',
  'ui/staff/worker-review': 'ZRNWorkerReview',
  'shared/error-messages': 'ZRNMessages',
  'shared/money-math': 'ZRNMoney',
  'ui/tax/finance-locales': null,
  'shared/cost-review': 'ZRNCostReview',
  'ui/email/workspace-review': 'ZRNWorkspaceReview',
  'ui/texts/r67-locales': null,
  'shared/product-contacts': 'ZRNProductContacts',
  'ui/cloud/team-ui': 'ZRNTeamUI',
  'ui/google/google-account-ui': 'ZRNGoogleAccount',
  'ui/google/google-start106': 'ZRNGoogleStart',
  'ui/shell/styled-input106': 'ZRNInput106',
  'ui/shell/system-messages': 'ZRNConfirm',
  'ui/documents/invoice115': 'ZRNInvoice115',
  'ui/shell/compact117': 'ZRNCompactNavigation',
  'ui/texts/welsh-locales': null,
  'ui/old-invoices/invoice-migration-preview': 'ZRNInvoiceMigration',
  'ui/renderer/renderer': null, // its `start` makes `ZRNExit`
} as const

const STYLES = ['ui/google/google-start106', 'ui/style', 'ui/evidence/manual-documents', 'ui/shell/compact117']

/** By far the largest script. An English first screen does without it, so nothing waits for it but other languages. */
export const LATE = 'translations'

export interface Script {
  name: string
  file: string
  global: string | null
}

const nameOf = (path: string) => path.slice(path.lastIndexOf('/') + 1)

export const scripts: readonly Script[] = Object.entries(SCRIPTS).map(([path, global]) => ({
  name: nameOf(path),
  file: `app/${path}.ts`,
  global,
}))

export const styles = STYLES.map(path => ({ name: nameOf(path), file: `app/${path}.css` }))

/** Every file name that the window may ask for. */
export const servedFiles: readonly string[] = [
  'index.html',
  'brand-icon.png',
  ...styles.map(style => `${style.name}.css`),
  ...scripts.map(script => `${script.name}.js`),
]
