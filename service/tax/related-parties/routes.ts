/*
 * Ties the endpoints of two API definitions, related parties and controlled transactions, to the
 * functions that do the work. Most handlers pass the call on or pick out what the function needs.
 * Inviting a party does more: it opens its own transaction, writes the audit entry and trims the
 * answer.
 */
import { controlledTransactionsApi, relatedPartiesApi } from '#domain/tax/related-parties/api.ts'
import { logAct } from '../../core/audit/audit.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { submitBalance } from './balances.ts'
import { linkEvidence } from './evidence.ts'
import { listSources } from './evidence-sources.ts'
import { acceptInvitation, inviteParty } from './links.ts'
import { createParty, listParties } from './parties.ts'
import { createTransaction, listTransactions } from './transactions.ts'

export const relatedPartyRoutes = [
  ...serve(relatedPartiesApi, {
    list: ({ db }) => listParties(db),
    create: (call) => createParty(call, call.body),
    // Apart, since answers that are kept for repeated requests would keep the token.
    invite: apart(({ params, body, member, user, now, transact }) =>
      transact(async (db) => {
        const inviting = {
          workspaceId: member.workspaceId,
          userId: user.id,
          partyId: params.id,
          days: body.expires_in_days,
        }
        // The party is wanted for the log alone and is taken out, so the caller gets the rest,
        // token included.
        const { party, ...answer } = await inviteParty(db, inviting, now)
        // The entry carries the id of the party, not that of the link.
        const act = { action: 'create', entityType: 'party_link', entityId: party.id } as const
        // Logged inside the transaction, so an invitation is not kept if its entry fails.
        await logAct(db, { ...act, entityDescription: party.legalName })
        return answer
      }),
    ),
    accept: acceptInvitation,
    submitBalance,
  }),
  ...serve(controlledTransactionsApi, {
    list: ({ db }) => listTransactions(db),
    create: (call) => createTransaction(call, call.body),
    evidenceRecords: async ({ db, user, member, query }) => ({
      records: await listSources(db, { user, member }, query.source_type, query.q),
    }),
    linkEvidence,
  }),
]
