import type { ScreenModule } from '../context.ts'
import * as stage4 from '../records/stage4-ui.ts'
import * as stage6 from '../shell/stage6-ui.ts'
import * as stage7 from '../shell/stage7-ui.ts'
import * as stage5 from '../updates/stage5-ui.ts'

/**
 * Every screen module, in the order in which they are asked; the first that answers ends it. Where names overlap the order counts:
 * travel answers `wf-how` of its own pages before the workflow does, the mail set-up some `x5-` names before the e-mail centre.
 *
 * The whole order: invoice-migration-preview, evidence-ui, business-ui, privacy-ui, expiry-ui, workspace-review, worker-review, trash-ui,
 * travel-ui, stage7-ui, client-import-ui, stage6-ui, stage5-ui, stage4-ui, adaptive-ui, bank-ui, workflow-ui, cloud-storage-ui, help-ui,
 * calculator, google-start106.
 */
export const screens: readonly ScreenModule[] = [stage7, stage6, stage5, stage4]
