import { proposedForGoal, type Working } from '../agent/index.ts'
import { refuse } from '../core/refusal.ts'
import { PlannedVoucher } from './drafts.ts'

/** A model words the same business differently each time; day, accounts and amounts tell it. */
const contentOf = ({ entry_date, lines }: PlannedVoucher): string =>
  [entry_date, ...lines.map(({ account_id, debit, credit }) => `${account_id} ${debit} ${credit}`).sort()].join('\n')

const vouchersOf = (input: unknown): PlannedVoucher[] => {
  const items = (input as { items?: unknown[] }).items ?? [input]
  return items.flatMap((item) => PlannedVoucher.safeParse(item).data ?? [])
}

/** A goal that goes on by itself must not have the same payment confirmed at every turn. */
export async function checkProgress({ db, run }: Working, vouchers: readonly PlannedVoucher[]): Promise<void> {
  if (!run) return
  const known = new Set((await proposedForGoal(db, run)).flatMap(vouchersOf).map(contentOf))
  const repeated = vouchers.find((voucher) => known.has(contentOf(voucher)))
  if (!repeated) return
  const { entry_date: day, description } = repeated
  throw refuse(
    409,
    'GOAL_WITHOUT_PROGRESS',
    `没有新的进展：“${day} ${description}”在本聊天中已经准备过凭证，没有再次准备。`,
  )
}
