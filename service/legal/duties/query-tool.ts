/*
 * Gives the agent a read-only tool that lists contract payments by due date. `asked` turns a
 * sentence into the tool's input, or declines it with undefined. `read` turns the dates into a
 * condition through dueAsAsked, loads the payments with readDuties, filters them by their state,
 * and returns the same selection as data and as text.
 */
import { and, ne, or, type SQL } from 'drizzle-orm'
import { z } from 'zod'
import { addDays } from '#domain/dates.ts'
import { Day } from '#domain/inputs.ts'
import { EvidenceTypeLabels } from '#domain/legal/contracts/obligations.ts'
import { ObligationRiskStateLabels } from '#domain/legal/duties/evidence.ts'
import { contractReaders } from '#domain/legal/readers.ts'
import { formatAmount } from '#domain/money.ts'
import { tool } from '../../agent/index.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { fits } from '../contracts/read-contracts.ts'
import { contracts } from '../contracts/tables.ts'
import { dueBetween, openOf, readDuties, unpaidBefore } from './read-duties.ts'

const mostTold = 50
const late = /逾期|过期|超期|拖欠|欠[着款]?/
/**
 * Days to either side of today when no dates are given. The tool's description promises them as
 * three months, so the two have to change together.
 */
const usualDays = 92

const Asked = z.object({
  from: Day.optional(),
  to: Day.optional(),
  direction: z.enum(['payable', 'receivable']).optional().describe('只要应付的或应收的'),
  q: z.string().max(200).optional().describe('合同标题、编号或对方名称'),
  open_only: z.boolean().default(true),
  overdue: z.boolean().default(false).describe('只要已经到期还没有付清的，不论多久以前'),
})

function dueAsAsked({ from, to, overdue }: z.output<typeof Asked>, today: string): SQL | undefined {
  const first = from ?? addDays(today, -usualDays)
  const between = dueBetween(first, to ?? addDays(today, usualDays))
  // Without dates an overdue question has no window at all, so a debt from years ago is found too.
  if (overdue) return and(unpaidBefore(today), from || to ? between : undefined)
  // Without a start, older payments join in if they are unpaid: one due 200 days ago shows up
  // while it is open and not once it is paid. A given start is kept strictly.
  return from ? between : or(between, unpaidBefore(first))
}

export const queryDuties = tool({
  name: 'contracts.query_obligations',
  title: '查询合同付款节点',
  description:
    '按到期日查询合同约定的收付款节点，以及各自的资金、会计、税务证据是否齐全。不给日期时查前后三个月，以及更早还没有付清的。',
  permission: contractReaders,
  risk: 'read',
  input: Asked,
  asked: ({ sentence }) => {
    // A question about when the rent is due need not mention a contract, so it has its own
    // pattern, and the search then goes by 租 instead of a name.
    const isRent = /(?:房租|租金).*(?:什么时候|何时|哪一?天|几[月号])/.test(sentence.text) && sentence.has(/房租|租金/)
    if (!isRent && !sentence.has(/合同.{0,4}(?:付款节点|收付款|应[收付]款?|付款|收款|款项?)|付款节点/)) return undefined
    const overdue = sentence.has(late) || late.test(sentence.text)
    const { start_date: from, end_date: to } = sentence.daysAhead()
    const moving = sentence.take(/(?:还?[要需该应]要?)?(?:支付|付|交|收)(?:款|钱)?/)
    sentence.has(/什么时候|何时|哪一?天|几[月号]/)
    // 收 in the verb means money coming in; 要付款 has none and gives payable. Without such a verb
    // neither side is chosen.
    const direction = moving && (moving.includes('收') ? ('receivable' as const) : ('payable' as const))
    return { input: { from, to, direction, ...(overdue && { overdue }), q: isRent ? '租' : sentence.name() } }
  },
  read: async ({ input, db, member, now }) => {
    const today = await companyDay(db, now)
    const isNamed = fits(member, { q: input.q }, today)
    // readDuties knows nothing of the member. Of these conditions only isNamed is built with the
    // member, so it must not be dropped when no q is given.
    const duties = await readDuties(db, [dueAsAsked(input, today), ne(contracts.status, 'draft'), isNamed], today)
    // The status exists only once readDuties has weighed the evidence, so open_only can't be part
    // of the query.
    const wanted = duties.filter(
      ({ row, state }) =>
        (!input.open_only || state.status === 'pending') && (!input.direction || row.direction === input.direction),
    )
    const told = wanted.slice(0, mostTold).map((duty) => {
      const { row, contract, state } = duty
      return {
        id: row.id,
        contract: contract.title,
        counterparty: contract.partyB,
        title: row.title,
        direction: row.direction === 'receivable' ? '应收' : '应付',
        amount: formatAmount(row.plannedAmount, contract.currency),
        unpaid: formatAmount(openOf(duty), contract.currency),
        due_date: row.dueDate,
        state: ObligationRiskStateLabels[state.risk.state],
        missing: (state.risk.missingEvidenceTypes ?? []).map((type) => EvidenceTypeLabels[type]),
      }
    })
    const lines = told.map(({ unpaid, ...one }) => {
      // The open part is told only for an overdue payment that is partly paid: of 10000 with 4000
      // paid, it names the 6000 left.
      const left = one.amount === unpaid || one.state !== ObligationRiskStateLabels.overdue ? '' : `（未付 ${unpaid}）`
      return `- ${one.due_date} ${one.direction} ${one.amount}${left}，${one.contract} ${one.title}，${one.state}`
    })
    // The total is counted before the cut: of 80 matches, 50 are listed and the text says 80. They
    // are the earliest because readDuties sorts by due date.
    const more = wanted.length > told.length ? `\n共 ${wanted.length} 个，以上是最早到期的 ${told.length} 个。` : ''
    // The plus binds before ||, so the sentence for no matches appears only when both the lines
    // and the addition are empty.
    return {
      data: { obligations: told, total: wanted.length },
      text: lines.join('\n') + more || '没有符合条件的付款节点。',
    }
  },
})
