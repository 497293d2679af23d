import type { Join, Main } from '../contract.ts'
import { clearView, page, prove, select, verify, view } from '../records/activity/audit.ts'
import type { Filter } from '../records/activity/view.ts'
import { fields, isMembers, today } from '../records/helpers.ts'
import { isOwner } from '../records/users/users.ts'
import { now } from '../shared/business-date.ts'
import type { HistoryPage } from '../shared/history.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { translator } from '../shared/texts/translator.ts'

/** Who did what. The log itself is only ever added to; what this computer shows of it begins where its Owner last cleared the list. */
export const join: Join = main => ({
  'history-page'(input) {
    main.requireOpen({ activity: false })
    const includeRetained = isMembers(input) ? (input['includeRetained'] ?? false) : undefined
    if (typeof includeRetained !== 'boolean') throw refusal('Choose a valid history view.')
    const wanted = { ...filter(input), offset: Number(fields(input)['offset']), limit: Number(fields(input)['limit']) }
    const T = translator(main.language)
    const retained = (): HistoryPage => ({ ...page(main.records, wanted, { T }), includeRetained: true })
    if (includeRetained) return retained()
    try {
      return { ...page(main.records, wanted, { visibleOnly: true, marker: main.profile.historyView, T }), includeRetained }
    } catch (error) {
      if (isOutdated(error)) return { ...retained(), viewNeedsReview: true }
      throw error
    }
  },

  async 'history-clear-view'(input) {
    main.requireOpen()
    if (!isOwner(main.user)) throw codedRefusal('HISTORY_VIEW_OWNER_REQUIRED', 'Only the business Owner can clear the displayed history.')
    const { confirm, ...others } = fields(input)
    if (confirm !== true || Object.keys(others).length) {
      throw codedRefusal('HISTORY_VIEW_CONFIRMATION', 'Confirm clearing only the displayed activity list.')
    }
    const { records, profile } = main
    const historyView = clearView(records, main.user)
    const clearedCount = displayed(main)
    main.changeMetadata(() => {
      profile.historyView = historyView
    })
    main.notify('state-changed')
    return { state: main.publicState(), clearedCount }
  },

  async 'history-export'(input) {
    main.requireOpen()
    const { records } = main
    verify(records)
    prove(records.activity)
    const events = select(records, filter(input), translator(main.language))
    const { canceled, filePath } = await main.saveFile({
      defaultPath: `ZRN-activity-${today()}.json`,
      filters: [{ name: 'Activity history (readable)', extensions: ['json'] }],
    })
    if (canceled || !filePath) return false
    const about = { product: 'ZRN Pane', business: records.company.name, exportedAt: now().toISOString(), chainVerified: true }
    await main.exportFile(filePath, jsonPieces(about, events))
    return events.length
  },
})

const AT_ONCE = 1000

/** The whole as indented JSON. Twenty years of entries are longer than one text can be, so they come in pieces. */
function* jsonPieces(about: object, events: readonly object[]): Generator<Uint8Array> {
  yield Buffer.from(`${JSON.stringify(about, null, 2).slice(0, -'\n}'.length)},\n  "events": [`)
  for (let i = 0; i < events.length; i += AT_ONCE) {
    const list = JSON.stringify(events.slice(i, i + AT_ONCE), null, 2)
    const entries = list.slice('['.length, -'\n]'.length).replaceAll('\n', '\n  ')
    yield Buffer.from(i === 0 ? entries : `,${entries}`)
  }
  yield Buffer.from('\n  ]\n}')
}

function filter(input: unknown): Filter {
  const { query, userId, kind, from, to } = fields(input)
  return Object.fromEntries(Object.entries({ query, userId, kind, from, to }).filter(([, value]) => typeof value === 'string'))
}

const isOutdated = (error: unknown) => (error as { code?: string }).code === 'HISTORY_VIEW_INVALID'

/** How many entries the list shows now. */
function displayed({ records, profile }: Main): number {
  try {
    return view(records, profile.historyView).count
  } catch (error) {
    if (isOutdated(error)) return view(records).count
    throw error
  }
}
