/*
 * Lets the assistant find contracts, from a spoken sentence or from structured input. asked turns
 * a sentence into input, trying a question about ends before a request for the list; read runs the
 * search and answers with data, text and a link card. A bound on the end date changes both the
 * filter and the order.
 */
import { and, type SQL } from 'drizzle-orm'
import { z } from 'zod'
import type { ReplyFields } from '#domain/agent/conversations/records.ts'
import { addDays } from '#domain/dates.ts'
import { Day } from '#domain/inputs.ts'
import { addressOfContract } from '#domain/legal/address.ts'
import { ContractStatusLabels, ContractTypeLabels, ContractTypes } from '#domain/legal/contracts/catalogues.ts'
import type { Contract } from '#domain/legal/contracts/records.ts'
import { contractReaders } from '#domain/legal/readers.ts'
import { formatAmount } from '#domain/money.ts'
import { type Said, tool } from '../../agent/index.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { endingFirst, endsBetween, findContracts, fits, newestFirst, toContract } from './read-contracts.ts'

/**
 * The upper bound when a search names none.
 */
const toTheEnd = '9999-12-31'
/** As the page counts those that are about to end. */
const soon = 30

const FindContracts = z.object({
  q: z.string().max(200).optional(),
  contract_type: z.enum(ContractTypes).optional(),
  ends_from: Day.optional().describe('只要这天或以后到期的，最先到期的在前'),
  ends_to: Day.optional().describe('只要这天或以前到期的'),
})

/** "租赁合同" is a kind; the name of any other contract is searched for. */
const kindIn = ({ sentence }: Said) =>
  ContractTypes.find((type) => type !== 'other' && sentence.has(new RegExp(ContractTypeLabels[type])))

/** When contracts end: "合同什么时候到期", "哪些合同快到期了". */
function endingAsked(said: Said): z.input<typeof FindContracts> | undefined {
  // Both a contract and an ending must be mentioned. The lookahead keeps out 到期后 and the like,
  // which speak of the time after the end.
  const { sentence } = said
  if (
    !/合同|协议/.test(sentence.text) ||
    !sentence.has(/(?:会|将)?(?:到期|过期|届满|期满)(?![以之]?后)(?:日期?|时间)?/)
  )
    return undefined
  const contract_type = kindIn(said)
  const { start_date: ends_from = sentence.today, end_date } = sentence.daysAhead()
  const isSoon = sentence.has(/快要?|即将|将要|马上|临近/)
  // Called for their effect on the sentence, as the results are dropped; they have to stay ahead
  // of name(), which supplies q.
  sentence.has(/什么时候|何时|哪一?天|几[月号]|多久|多长时间|还要/)
  sentence.has(/合同|协议/)
  // An end named in the sentence wins over the vague "soon". Asked on 2026-12-05 without dates,
  // 快到期 gives 2026-12-05 to 2027-01-04; without such a word the search has no upper bound.
  const ends_to = end_date ?? (isSoon ? addDays(sentence.today, soon) : undefined)
  return { contract_type, ends_from, ends_to, q: sentence.name() }
}

const inWords = (contract: Contract): string =>
  [
    `- ${[contract.contract_number, contract.title].filter(Boolean).join(' ')}`,
    contract.party_b,
    contract.amount && formatAmount(contract.amount, contract.currency),
    contract.expiry_date && `${contract.expiry_date} 到期`,
    ContractStatusLabels[contract.status],
  ]
    .filter(Boolean)
    .join('，')

/**
 * A single hit links to that contract, several to the register. Callers pass at least one, since
 * an empty list would give a card with a blank title.
 */
function linkTo(found: readonly Contract[]): ReplyFields {
  const [only, ...others] = found
  const href = addressOfContract(others.length === 0 ? only?.id : undefined)
  const title = others.length === 0 ? (only?.title ?? '') : '合同台账'
  return { result_cards: [{ kind: 'query_result', id: href, title, summary: `${found.length} 份合同`, href }] }
}

export const findCandidates = tool({
  name: 'contracts.find_candidates',
  title: '查找合同',
  description: '按标题、编号、对方名称、类型或到期日查找合同台账中的合同，最新的在前',
  permission: contractReaders,
  risk: 'read',
  input: FindContracts,
  asked: (said) => {
    const { sentence } = said
    const ending = endingAsked(said)
    if (ending) return { input: ending }
    if (!sentence.has(/合同台账|(?:[的些]|查(?:一下|看|询)?)合同(?:列表|清单)?$|合同(?:列表|清单|有哪些)/))
      return undefined
    return { input: { q: sentence.name() } }
  },
  read: async ({ db, member, input, now }) => {
    const today = await companyDay(db, now)
    const { ends_from: from, ends_to: to, ...wanted } = input
    // One bound is enough: a lone ends_to searches from today, and a lone ends_from searches up to
    // toTheEnd.
    const isByEnd = from !== undefined || to !== undefined
    const find = async (ends: SQL | undefined, limit = 20) => {
      const order = isByEnd ? endingFirst : newestFirst
      const rows = await findContracts(db, and(fits(member, wanted, today), ends), { limit, order })
      return rows.map((row) => toContract(row, today))
    }
    const found = await find(isByEnd ? endsBetween(from ?? today, to ?? toTheEnd) : undefined)
    if (found.length > 0)
      return { data: { contracts: found }, text: found.map(inWords).join('\n'), reply: linkTo(found) }
    // With an upper bound and no hits, this offers the nearest contract ending from that day on. A
    // search without an upper bound has already reached toTheEnd, so looking further would find
    // nothing new. The member and the other filters still apply.
    const later = to ? await find(endsBetween(to, toTheEnd), 1) : []
    const next = later.map((contract) => `\n\n之后最先到期的是：\n${inWords(contract)}`)
    return { data: { contracts: [], next: later[0] }, text: `没有符合条件的合同。${next.join('')}` }
  },
})
