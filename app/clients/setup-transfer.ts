import { readFile, stat } from 'node:fs/promises'
import { isDeepStrictEqual } from 'node:util'
import { isSaved, type Main } from '../contract.ts'
import { append } from '../records/activity/chain.ts'
import { clientInput } from '../records/clients/client-input.ts'
import { businessType as typeOf } from '../records/company/business-lifecycle.ts'
import * as companyChanges from '../records/company/company-changes.ts'
import * as viewSettings from '../records/company/view-settings.ts'
import { fields, id, isMembers, oneOf, text } from '../records/helpers.ts'
import { companyTest } from '../records/structure.ts'
import { isList, isMissing, isWhole } from '../records/values.ts'
import { now } from '../shared/business-date.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { isMode, modules, olderMode } from '../shared/presentation.ts'
import type { BusinessRecords, Client, Module, Preferences, Service } from '../shared/records.ts'
import { VAT_RATES } from '../shared/records/common.ts'
import { refusal } from '../shared/refusal.ts'
import { SETUP_CATEGORIES, type SetupCategory } from '../shared/setup-transfer.ts'
import { chosenClients } from './export.ts'
import { nameKey } from './customer-keys.ts'

const FORMAT = 'zrn-business-setup'
const LARGEST = 25_000_000
const MOST = 10_000

/** What one business hands to another: how it is set up, never what it earned. */
interface Setup {
  company: BusinessRecords['company']
  preferences: Pick<Preferences, 'sections' | 'visualStyle' | 'uiMode'> & { moduleVisibility?: Partial<Record<Module, unknown>> }
  services: Service[]
  clients: Client[]
}

const HIGHEST_RATE = 100_000_000
const SECTION_STATES = ['open', 'closed', 'hidden']

/** Reads a set-up file. Whoever sent it may have changed it, so every part is checked. */
function readSetup(source: string): Setup {
  const unsupported = () => refusal('Unsupported business setup.')
  let file: unknown
  try {
    file = JSON.parse(source)
  } catch {
    throw unsupported()
  }
  const { format, version, company, preferences, services, clients = [] } = fields(file)
  const isSetup = format === FORMAT && version === 1 && isMembers(company) && isList(services, MOST) && isList(clients, MOST)
  if (!isSetup || !clients.every(isMembers)) throw unsupported()
  if (!companyTest()(company)) throw refusal('Invalid company logo.')

  const isService = (service: Partial<Service>) =>
    text(service.description) !== '' && isWhole(service.pricePence) && VAT_RATES.some(rate => rate === service.vat)
  if (!services.every(service => isMembers(service) && isService(service))) throw refusal('Invalid service.')
  const isRate = (rate: unknown) => isMissing(rate) || isWhole(rate, 0, HIGHEST_RATE)
  if (!clients.every(client => isRate(client['hourlyRate']))) throw refusal('Invalid saved client hourly rate.')
  const look = fields(preferences)
  const isLook =
    (isMissing(look['uiMode']) || isMode(look['uiMode'])) &&
    (isMissing(look['visualStyle']) || look['visualStyle'] === 'classic' || look['visualStyle'] === 'modern') &&
    [look['sections'], look['moduleVisibility']].every(part => isMissing(part) || isMembers(part))
  if (!isLook) throw refusal('Invalid profile appearance.')
  return { company, preferences: look, services, clients } as unknown as Setup
}

const living = ({ clients }: Pick<Setup, 'clients'>) => clients.filter(({ deletedAt }) => !deletedAt)

/** Two clients are the same if they have one of these in common: the e-mail address, or the name at an address. */
const keysOf = ({ name, address, email }: Pick<Client, 'name' | 'address' | 'email'>) =>
  [nameKey(email), JSON.stringify([nameKey(name), address])].filter(Boolean)

/** Where neither has an address, two e-mail addresses tell two people of one name apart. */
const areTwo = (one: Client, other: Client) =>
  !one.address && !other.address && Boolean(one.email && other.email) && nameKey(one.email) !== nameKey(other.email)

/** Finds the clients of a business by their keys. Who is added or changed meanwhile is told by `add` and `remove`. */
function directory(records: Pick<Setup, 'clients'>) {
  const known = new Map<string, Set<Client>>()
  const find = (client: Client) =>
    new Set(keysOf(client).flatMap(key => [...(known.get(key) ?? [])].filter(other => !areTwo(client, other))))
  function add(client: Client) {
    for (const key of keysOf(client)) known.set(key, (known.get(key) ?? new Set()).add(client))
  }
  function remove(client: Client) {
    for (const key of keysOf(client)) known.get(key)?.delete(client)
  }
  for (const client of living(records)) add(client)
  return { find, add, remove }
}

// ---- Taking over one category each

function takeClients(records: BusinessRecords, setup: Setup, update: boolean, confirmed: boolean): number {
  let count = 0
  const { find, add, remove } = directory(records)
  for (const { hourlyRate, ...given } of living(setup)) {
    const known = find(given as Client)
    let client: Client
    try {
      client = clientInput({ ...given, id: '', hourlyRate: 0, series: '', active: given.active })
    } catch {
      throw refusal('Client setup has invalid or ambiguous rows. Review the source profile.')
    }
    const [stored] = known
    if (!stored) {
      const more = (['companyName', 'firstName', 'lastName', 'postcode', 'companyNumber', 'vatNumber', 'notes'] as const).flatMap(name =>
        given[name] ? [[name, text(given[name], 3000)]] : [],
      )
      const added = { ...client, hourlyRate: hourlyRate ?? 0, ...Object.fromEntries(more) }
      records.clients.push(added)
      add(added)
      count++
    } else if (update) {
      if (known.size > 1) throw refusal('Client setup has invalid or ambiguous rows. Review the source profile.')
      const changed = (['name', 'address', 'email', 'phone'] as const).filter(name => client[name] && client[name] !== stored[name])
      if (changed.length === 0) continue
      if (!confirmed) throw refusal('Explicitly confirm updating existing clients after reviewing the changes.')
      remove(stored)
      for (const name of changed) stored[name] = client[name]
      add(stored)
      count++
    }
  }
  return count
}

function takeServices(records: BusinessRecords, { services, company }: Setup): number {
  // Without a VAT registration the rate of a service had no meaning, and mostly is 0.
  const startsVat = records.company.vatRegistered && (company.vatRegistered as unknown) !== true
  const key = ({ description, pricePence }: Service) => JSON.stringify([description, pricePence])
  const known = new Set(records.services.map(key))
  const added = services
    .map(({ description, pricePence, vat }) => ({
      id: id(),
      description: text(description, 1000),
      price: pricePence / 100,
      pricePence,
      vat: startsVat ? vat || 20 : vat,
    }))
    .filter(service => known.size < known.add(key(service)).size)
  records.services.push(...added)
  return added.length
}

function takePreferences(records: BusinessRecords, { preferences: { uiMode, visualStyle, sections, moduleVisibility } }: Setup) {
  const { preferences } = records
  if (uiMode) {
    preferences.uiMode = uiMode
    records.mode = olderMode(uiMode)
  }
  if (visualStyle) preferences.visualStyle = visualStyle
  for (const [mode, states] of Object.entries(sections ?? {})) {
    for (const [section, state] of Object.entries(fields(states))) {
      if (!SECTION_STATES.includes(state as string)) continue
      try {
        viewSettings.apply(records, 'ui-section', { mode, section, state })
      } catch {
        // A section that this version doesn't have is left out.
      }
    }
  }
  if (moduleVisibility) {
    preferences.moduleVisibility = Object.fromEntries(modules.map(name => [name, moduleVisibility[name] !== false])) as Record<
      Module,
      boolean
    >
  }
}

function takeCompany(records: BusinessRecords, { company }: Setup) {
  companyChanges.apply(records, 'company', { ...company })
  records.company.logo = company.logo || ''
}

const issued = ({ documents }: BusinessRecords) => documents.filter(document => document.issued)

export function setupTransfer(main: Main) {
  let pending: { setup: Setup; check: () => void } | undefined
  main.onLock(() => {
    pending = undefined
  })

  return {
    async 'setup-export'(input) {
      const { confirm, clients, ids } = fields(input)
      if (confirm !== true) throw refusal('Confirm unencrypted profile export.')
      const unchanged = main.exportSession()
      const { company, preferences, services } = main.records
      const { sections, visualStyle, uiMode, moduleVisibility } = preferences
      const chosen = clients === true ? chosenClients(main.records, ids) : []
      const file = {
        format: FORMAT,
        version: 1,
        exportedAt: now().toISOString(),
        company,
        preferences: { sections, visualStyle, uiMode, moduleVisibility },
        services,
        clients: chosen.map(client => ({ ...client, id: undefined, nextInvoice: undefined })),
      }
      const { canceled, filePath } = await main.saveFile({
        defaultPath: 'ZRN-business-setup.zrnprofile',
        filters: [{ name: 'ZRN business setup', extensions: ['zrnprofile'] }],
      })
      if (canceled || !filePath) return false
      unchanged()
      await main.exportFile(filePath, JSON.stringify(file, null, 2), { format: 'ZRNPROFILE', count: Math.max(1, chosen.length) })
      return true
    },

    async 'setup-open'() {
      main.requireWrite()
      const check = main.session()
      const { canceled, filePaths } = await main.openFile({ filters: [{ name: 'ZRN business setup', extensions: ['zrnprofile'] }] })
      const path = filePaths[0]
      if (canceled || !path) return null
      if ((await stat(path)).size > LARGEST) throw refusal('Profile must be below 25 MB.')
      const setup = readSetup(await readFile(path, 'utf8'))
      check()
      pending = { setup, check }
      const clients = living(setup)
      const { find } = directory(main.records)
      const { businessType, vatRegistered } = setup.company
      return {
        company: text(setup.company.name, 200),
        businessType: businessType ?? typeOf(main.records),
        vatRegistered: (vatRegistered as unknown) === true,
        clients: clients.length,
        services: setup.services.length,
        conflicts: clients.filter(client => find(client).size > 0).length,
        categories: [...SETUP_CATEGORIES],
        historyIncluded: false,
      }
    },

    async 'setup-apply'(input) {
      main.requireWrite()
      const { categories, duplicates, confirmUpdates, confirm } = fields(input)
      if (!pending) throw refusal('Choose a business setup first.')
      pending.check()
      const chosen = Array.isArray(categories) ? categories.map(category => oneOf(SETUP_CATEGORIES, category)) : []
      if (confirm !== true || chosen.length === 0 || chosen.includes(undefined)) throw refusal('Confirm the selected setup categories.')

      const { setup } = pending
      const records = main.copy()
      const takes = (category: SetupCategory) => chosen.includes(category)
      const clients = takes('clients') ? takeClients(records, setup, duplicates === 'update', confirmUpdates === true) : 0
      if (takes('company')) takeCompany(records, setup)
      if (takes('preferences')) takePreferences(records, setup)
      const services = takes('services') ? takeServices(records, setup) : 0
      if (!isDeepStrictEqual(issued(records), issued(main.records))) throw refusal('Issued history changed unexpectedly.')
      append(records, 'Imported selected business setup categories; issued history preserved')

      // The view that this computer remembers for the business would hide the one that was just chosen.
      const { profile } = main
      const { workspaceMode } = profile
      if (takes('preferences')) delete profile.workspaceMode
      try {
        const state = main.commit(records)
        pending = undefined
        return { clients, services, state }
      } catch (error) {
        if (workspaceMode !== undefined && !isSaved(error)) profile.workspaceMode = workspaceMode
        throw error
      }
    },
  } satisfies Partial<Handlers>
}
