// Links a business that is there already to the account that is signed in: from then on it opens with Google, and with its passwords as
// before. The vault isn't written. Whatever fails, business and account know nothing of each other, as before.
// 1 its Owner opens it with the password
// 2 the link is kept, with the key, and opens nothing yet
// 3 the settings say that the business opens with Google
// 4 the link is ready, and the protected store is read once more: it must open what is open
// Where the program ends in between, the next attempt begins with 2 again, and the password opens the business all the while.

import type { Entrant } from '../carrier.ts'
import { REVISION } from '../records/migrate.ts'
import { isOwner } from '../records/users/users.ts'
import type { PersonalLink, PersonalLinkReply } from '../shared/cloud.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import type { VaultEnvelope } from '../vault/envelope.ts'
import { accept, keyOf } from '../vault/login.ts'
import type { PersonalBinding } from './bindings.ts'
import { failed } from './diagnostics.ts'
import { choosing, ownerOf, type PersonalMeans } from './personal-business.ts'
import type { PersonalContext, SignedIn } from './signed-in.ts'

const UPGRADE: Text =
  'These older records need an upgrade or recovery step first. Select “Open local records without linking” below and use the existing password or recovery key. Then return to link Google.'

type Choice = Pick<PersonalLink, 'profileId' | 'userId' | 'password'>

/** `renew` puts an earlier link of the account aside, once it is known that the password fits, and answers who is signed in then. */
export async function linkExisting(
  means: PersonalMeans,
  choice: Choice,
  account: SignedIn,
  context: PersonalContext,
  renew: () => Promise<PersonalContext>,
): Promise<PersonalLinkReply> {
  const { main, carrier } = means
  let question: PersonalLinkReply | undefined
  const older = (revision: number) => {
    question = { linked: false, migrationRequired: true, fromSchema: revision, toSchema: REVISION, message: UPGRADE }
    throw refusal(UPGRADE)
  }
  try {
    return await choosing(main, choice.profileId, async () => {
      let known: PersonalContext | undefined
      await openAsOwner(means, choice, context, {
        older,
        // Google is asked for it, which a business that is open may forbid.
        async settle(session) {
          known ??= await renew()
          return session
        },
      })
      try {
        await link(means, account, known ?? context)
        return { linked: true, opened: true, state: main.publicState() }
      } catch (error) {
        await carrier.lock({ staysSignedIn: true })
        throw error
      }
    })
  } catch (error) {
    if (question) return question
    throw error
  }
}

function openAsOwner(
  { carrier }: PersonalMeans,
  { userId, password }: Choice,
  { check }: PersonalContext,
  more: Pick<Entrant, 'older' | 'settle'>,
) {
  let sealed: VaultEnvelope
  return carrier.open({
    async key(found) {
      sealed = found
      try {
        return await keyOf(found, password, userId)
      } catch {
        carrier.attempts.failed()
        throw codedRefusal('GOOGLE_LOCAL_PASSWORD_REQUIRED')
      }
    },
    ...more,
    signIn(records, { slot }) {
      check()
      if (!slot || !isOwner(accept(records, slot))) throw codedRefusal('GOOGLE_LOCAL_OWNER_REQUIRED')
      return ownerOf(records, sealed, userId)
    },
  })
}

async function link({ main, carrier, vaults, boundAccount }: PersonalMeans, account: SignedIn, context: PersonalContext): Promise<void> {
  const { accountId } = context
  const { key } = carrier.session
  const unchanged = main.session('Local or Google session changed.')
  const check = () => {
    context.check()
    unchanged()
  }
  const { id } = main.profile
  const active = await account.personalBindings()
  check()
  if (active.some(other => other.accountId === accountId && other.profileId !== id))
    throw codedRefusal('GOOGLE_LOCAL_PROFILE_CHOICE_REQUIRED')
  const earlier = active.find(({ profileId }) => profileId === id)
  const binding: PersonalBinding = {
    version: 1,
    accountId,
    profileId: id,
    key: key.toString('base64'),
    ownerId: main.user.id,
    installationId: main.records.installationId,
    ready: false,
  }

  const undo: (() => unknown)[] = []
  try {
    if (!earlier?.ready) {
      undo.push(() => account.forgetPersonal(binding, earlier))
      // One that never got ready has opened nothing. It goes in the same step in which the new one comes, or stays.
      await (earlier ? account.forgetPersonal(earlier, binding) : account.rememberPersonal(binding))
      check()
    }
    const before = { ...main.profile }
    undo.push(() =>
      main.changeMetadata(() => {
        for (const member of ['authMode', 'googleLocal', 'offlineConfigured'] as const) delete main.profile[member]
        Object.assign(main.profile, before)
      }),
    )
    main.changeMetadata(() => Object.assign(main.profile, { authMode: 'google', googleLocal: true, offlineConfigured: true }))
    if (!earlier?.ready) await account.rememberPersonal({ ...binding, ready: true })
    check()
    if (vaults.changed(binding) !== undefined) throw failed('GOOGLE_SESSION_CHANGED')
    const confirmed = await boundAccount.confirm()
    check()
    if (confirmed !== accountId) throw codedRefusal('GOOGLE_LOCAL_PROFILE_BINDING_UNCONFIRMED')
    await account.completePersonalWorkspace(context)
  } catch (error) {
    for (const step of undo.toReversed()) {
      try {
        await step()
      } catch (failure) {
        // What is left of it opens nothing by itself, and the next attempt replaces it.
        console.error(`A link to Google could not be taken back as a whole: ${(failure as Error).message}`)
      }
    }
    throw error
  }
}
