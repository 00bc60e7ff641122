/*
 * Gives the agent tools to query related parties and controlled transactions, and to add, change,
 * retire or review them. A tool that reads returns data together with a text in Chinese. One that
 * writes has a preview, a card for the user and an apply step, which calls the function that makes
 * the change. What was true for the card may have changed by then, so changeParty and retireParty
 * look the party up anew.
 */
import { z } from 'zod'
import { type Cents, formatFigure } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import { controlledTransactionsApi, relatedPartiesApi } from '#domain/tax/related-parties/api.ts'
import { NewControlledTransaction, NewRelatedParty } from '#domain/tax/related-parties/inputs.ts'
import { complianceStatusLabel, PartyPlaces, TransactionDirections } from '#domain/tax/related-parties/labels.ts'
import { type AgentTool, changesOf, fieldsOf, newestShown, tool, unsaid, type Words } from '../../agent/index.ts'
import { companyAbroad } from './company.ts'
import { activeParty, changeParty, createParty, listParties, partyAsTyped, retireParty } from './parties.ts'
import { createTransaction, listTransactions, reviewTransaction, toReview } from './transactions.ts'

/**
 * The most rows an answer lists. The total beside them still counts all that were found.
 */
const shown = 30
const inCurrency = (amount: Cents | string, currency: string): string => `${currency} ${formatFigure(amount)}`

/**
 * A plain text is the label of a field. A pair adds how its value is written, so a share of
 * 25.0000 reads 25%.
 */
const partyWords: Words<z.output<typeof NewRelatedParty>> = {
  legal_name: '法定名称',
  registration_identifier: '登记识别码',
  jurisdiction_code: ['司法辖区', labelIn(PartyPlaces, '')],
  relationship_type: '关联关系',
  ownership_percentage: ['持股比例', (percentage) => `${Number(percentage)}%`],
  effective_from: '生效日期',
}

const queryParties = tool({
  name: 'related_parties.query',
  title: '查询关联方',
  description: '查询关联方档案：名称、辖区、关联关系和持股比例，最新的在前',
  permission: relatedPartiesApi.list.access,
  risk: 'read',
  input: z.object({ search: z.string().trim().max(100).optional().describe('名称中的文字') }),
  read: async ({ db, input: { search = '' } }) => {
    await companyAbroad(db)
    // The search runs over what listParties returned, so it reaches no further back than that list
    // does. Capitals and small letters count as different.
    const found = (await listParties(db)).related_parties.filter(({ legal_name }) => legal_name.includes(search))
    // The link is left out of what the agent gets, and the status is replaced by its label.
    const parties = found.slice(0, shown).map(({ link_id: _, ...party }) => ({
      ...party,
      status: complianceStatusLabel(party.status),
    }))
    const lines = parties.map((party) => {
      const place = labelIn(PartyPlaces, '')(party.jurisdiction_code)
      const share = party.ownership_percentage ? `，持股 ${party.ownership_percentage}%` : ''
      return `- ${party.legal_name}（${place}）：${party.relationship_type}${share}，${party.status}`
    })
    const more = newestShown(shown, found.length, '家')
    return {
      data: { related_parties: parties, total: found.length },
      text: lines.join('\n') + more || '没有符合条件的关联方。',
    }
  },
})

const addParty = tool({
  name: 'related_parties.create',
  title: '新增关联方',
  description: '新增一个关联方档案。用户确认后才新增。',
  permission: relatedPartiesApi.create.access,
  risk: 'write',
  plan: 'create_related_party',
  input: NewRelatedParty,
  payload: NewRelatedParty,
  // Asked here already, so a company that cannot keep such records is refused before a card is
  // shown. createParty asks again when the plan is applied.
  preview: async ({ db, input }) => {
    await companyAbroad(db)
    return { input }
  },
  card: async ({ input }) => ({ title: '新增关联方', fields: fieldsOf(partyWords, input) }),
  // The clock is read now and not at the preview, so createdAt is the time the plan was carried
  // out. What remains in working, such as db, is passed on as it is.
  apply: async ({ clock, userId, input, ...working }) =>
    createParty({ ...working, user: { id: userId }, now: clock() }, input),
})

const PartyId = z.uuid('请先查询关联方并选择其中一个')
/**
 * With partial() each field may be left out, and the rules of NewRelatedParty still hold for those
 * that are given.
 */
const PartyChange = z.object({ related_party_id: PartyId, changes: NewRelatedParty.partial() })

const updateParty = tool({
  name: 'related_parties.update',
  title: '修改关联方',
  description: '修改一个有效的关联方档案，只填写要改的内容。用户确认后才修改。',
  permission: 'related_party:edit',
  risk: 'write',
  plan: 'update_related_party',
  input: PartyChange,
  payload: PartyChange,
  // Retirement names its subject with the same words, so plans about one party can be matched by
  // this text. Change it in both places.
  preview: async ({ input }) => ({ input, subjects: [`related party ${input.related_party_id}`] }),
  card: async ({ db, input: { related_party_id: id, changes } }) => {
    // Refuses a party that is unknown or retired before the user is asked, and supplies the
    // present values that the changes are shown against.
    const party = await activeParty(db, id)
    return { title: `修改关联方“${party.legalName}”`, fields: changesOf(partyWords, changes, partyAsTyped(party)) }
  },
  apply: async ({ db, input: { related_party_id: id, changes } }) => {
    await changeParty(db, id, changes)
    return { id }
  },
})

const RetiredParty = z.object({ related_party_id: PartyId })

/**
 * There is no way back: activeParty refuses a retired party, so neither a change nor a second
 * retirement gets past it. The card tells the user so before the plan is confirmed.
 */
const retireOne = tool({
  name: 'related_parties.retire',
  title: '停用关联方',
  description: '停用一个关联方，之后不能再为它登记交易；已有记录保留。用户确认后才停用。',
  permission: 'related_party:retire',
  risk: 'critical',
  plan: 'retire_related_party',
  input: RetiredParty,
  payload: RetiredParty,
  preview: async ({ input }) => ({ input, subjects: [`related party ${input.related_party_id}`] }),
  card: async ({ db, input: { related_party_id: id } }) => ({
    title: `停用关联方“${(await activeParty(db, id)).legalName}”，之后不能再为它登记交易，也不能重新启用`,
    fields: [],
  }),
  apply: async ({ db, input: { related_party_id: id } }) => {
    await retireParty(db, id)
    return { id }
  },
})

const queryTransactions = tool({
  name: 'controlled_transactions.query',
  title: '查询受控交易',
  description: '查询与关联方的受控交易、原币金额、证据和复核情况；缺少证据的在前，其次是最新的',
  permission: controlledTransactionsApi.list.access,
  risk: 'read',
  input: z.object({ related_party_id: PartyId.optional() }),
  read: async ({ db, input: { related_party_id: party } }) => {
    await companyAbroad(db)
    // Without a party the filter keeps all transactions. The order of listTransactions is left
    // alone, so the first rows remain the ones that matter most.
    const all = (await listTransactions(db)).controlled_transactions.filter(
      ({ related_party_id: id }) => !party || id === party,
    )
    // The links are replaced by their number, which is enough for the text and keeps the data
    // short.
    const transactions = all.slice(0, shown).map(({ evidence_links: links, ...transaction }) => ({
      ...transaction,
      evidence_count: links.length,
      professional_review_status: complianceStatusLabel(transaction.professional_review_status),
    }))
    const lines = transactions.map((one) => {
      const evidence = one.evidence_count > 0 ? `证据 ${one.evidence_count} 份` : '缺少证据'
      const amount = inCurrency(one.transaction_amount, one.transaction_currency)
      return `- ${one.accounting_period} ${one.transaction_category}，${amount}：${evidence}，${one.professional_review_status}`
    })
    // Those without evidence come first, so the rows shown are not simply the newest, and the note
    // says 'the first 30' instead. With 42 found it reads 共 42 笔，以上是前 30 笔; with 30 or fewer there
    // is none.
    const more = all.length > shown ? `\n\n共 ${all.length} 笔，以上是前 ${shown} 笔。` : ''
    // The plus binds tighter than ||, so the fallback appears when there are neither lines nor a
    // note.
    return {
      data: { controlled_transactions: transactions, total: all.length },
      text: lines.join('\n') + more || '没有符合条件的受控交易。',
    }
  },
})

const addTransaction = tool({
  name: 'controlled_transactions.create',
  title: '登记受控交易',
  description: '登记一笔与关联方的受控交易及其原币金额和定价依据，不判断价格是否独立。用户确认后才登记。',
  permission: controlledTransactionsApi.create.access,
  risk: 'write',
  plan: 'create_controlled_transaction',
  input: NewControlledTransaction,
  payload: NewControlledTransaction,
  preview: async ({ db, input }) => {
    await companyAbroad(db)
    return { input }
  },
  card: async ({ db, input }) => {
    // A transaction cannot be planned with a retired party: the lookup throws before there is a
    // card.
    const party = await activeParty(db, input.related_party_id)
    return {
      title: `登记与“${party.legalName}”的受控交易`,
      fields: fieldsOf(
        {
          related_party_id: unsaid,
          transaction_category: '交易类别',
          direction: ['方向', labelIn(TransactionDirections, '')],
          accounting_period: '会计期间',
          transaction_currency: '币种',
          transaction_amount: '原币金额',
          pricing_method: '定价方法',
          pricing_basis: ['专业复核说明', ({ professional_review_note: note }) => note],
        },
        input,
      ),
    }
  },
  apply: async ({ clock, userId, input, ...working }) =>
    createTransaction({ ...working, user: { id: userId }, now: clock() }, input),
})

const Reviewed = z.object({ transaction_id: z.uuid('请先查询受控交易并选择其中一笔') })

const reviewOne = tool({
  name: 'controlled_transactions.review',
  title: '复核受控交易',
  description: '把一笔受控交易标为专业复核完成；登记人不能复核自己登记的交易。用户确认后才复核。',
  permission: 'related_party:review',
  risk: 'critical',
  plan: 'review_controlled_transaction',
  input: Reviewed,
  payload: Reviewed,
  // Missing evidence gives a warning and does not stop the plan, so the user decides with that in
  // view.
  preview: async ({ db, userId, input }) => {
    const { hasEvidence } = await toReview({ db, user: { id: userId } }, input.transaction_id)
    return { input, warnings: hasEvidence ? [] : ['这笔交易还没有关联证据'] }
  },
  card: async ({ db, userId, input }) => {
    // Read again for the card, since the preview passes on the input and a warning but not the
    // transaction. The user goes along because nobody may review a transaction that they recorded
    // themselves.
    const { party, transaction } = await toReview({ db, user: { id: userId } }, input.transaction_id)
    const { accountingPeriod, transactionCategory, amount, currency } = transaction
    return {
      title: `复核完成：${accountingPeriod} 与“${party}”的${transactionCategory}，${inCurrency(amount, currency)}`,
      fields: [],
    }
  },
  // The result is the id of the reviewed transaction, taken from the input, since the review
  // creates no record that the agent would need to name.
  apply: async ({ clock, userId, input, ...working }) => {
    await reviewTransaction({ ...working, user: { id: userId }, now: clock() }, input.transaction_id)
    return { id: input.transaction_id }
  },
})

export const relatedPartyTools: AgentTool[] = [
  queryParties,
  addParty,
  updateParty,
  retireOne,
  queryTransactions,
  addTransaction,
  reviewOne,
]
