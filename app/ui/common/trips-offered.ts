import type { UxContext } from '../context.ts'

/** A business can be taken along from here, or one is on its way. */
export const tripsOffered = ({ state: { workspace, travel } }: UxContext) =>
  workspace.isInstalled || travel.mode === 'travel-usb' || travel.status === 'away'
