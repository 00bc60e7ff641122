/*
 * Shows the two questions that an import of opening balances can raise: where an account in doubt
 * belongs, and which account explains a gap in the income figures. Neither component keeps the
 * answer. The present choice comes in through the props and a new one goes back through a
 * callback, in both cases as an account code.
 */
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { OptionalChoice } from '#client/ui/choice.tsx'
import type { Account } from '#domain/bookkeeping/api.ts'
import type { IncomeGap } from '#domain/ledgers/old-books.ts'
import type { Doubt } from '#domain/ledgers/place-accounts.ts'
import { formatAmount } from '#domain/money.ts'
import { AccountPicker } from '../accounts/account-picker.tsx'
import type { Placed } from './placed-rows.ts'

const reasons: Record<Doubt['reason'], string> = {
  kind: '该编码在本系统属于另一类科目',
  name: '该编码在本系统是另一个科目',
  parts: '该科目在本系统有下级科目，余额记在下级',
}

/** Chosen by code: an account that is only to be opened has no other name yet. */
function choicesFor({ code, name, free, reason, hasParts }: Doubt, accounts: readonly Account[]): Account[] {
  // Accounts sharing the first four characters are offered: for 1002001, those starting with 1002.
  // Where the kind differs that group is of no help, so all are offered. The code takes the place
  // of the id, so the parent must be a code too: 1002001 gets 1002. With hasParts, accounts that
  // have children count as leaves as well.
  const known = accounts
    .filter((account) => reason === 'kind' || account.code.startsWith(code.slice(0, 4)))
    .map((account) => ({
      ...account,
      id: account.code,
      parent_id: account.code.slice(0, -3),
      is_leaf: hasParts || account.is_leaf,
    }))
  // Lends the new account the fields that aren't set below, such as its type. Without a free code
  // or a known account, no new one is offered.
  const [model] = known
  if (!free || !model) return known
  return [
    { ...model, id: free, code: free, name: `${name}（新建）`, description: null, is_leaf: true, is_active: true },
    ...known,
  ]
}

/** Where neither code nor name tells which account of ours is meant. */
export function PlaceQuestions({ doubts, accounts, chosen, choose }: Placed) {
  // The choices are looked up by the code in doubt; one not yet answered shows an empty picker.
  return (
    <Alert>
      <WarningIcon aria-hidden className="text-warning" />
      <AlertTitle>请选择 {doubts.length} 个科目在本系统中的位置</AlertTitle>
      <AlertDescription>
        <ul className="mt-2 grid gap-2">
          {doubts.map((doubt) => (
            <li key={doubt.code} className="grid items-center gap-x-3 gap-y-1 sm:grid-cols-2">
              <span>
                {doubt.code} {doubt.name}
                <span className="block text-muted-foreground text-xs">{reasons[doubt.reason]}</span>
              </span>
              <AccountPicker
                aria-label={`${doubt.code} ${doubt.name} 的位置`}
                accounts={choicesFor(doubt, accounts)}
                value={chosen.get(doubt.code) ?? ''}
                onChange={(code) => choose(doubt.code, code)}
              />
            </li>
          ))}
        </ul>
      </AlertDescription>
    </Alert>
  )
}

interface GapQuestionProps {
  gap: IncomeGap
  holder: string
  /**
   * Gets an empty string when the choice is cleared.
   */
  onName: (code: string) => void
}

/** Which account also moved against its own kind can't be told from sums. Unanswered, single lines stay empty. */
export function GapQuestion({ gap, holder, onName }: GapQuestionProps) {
  const currency = useBookCurrency()
  return (
    <Alert>
      <WarningIcon aria-hidden className="text-warning" />
      <AlertTitle>各科目的本年累计与本年利润相差 {formatAmount(gap.amount, currency)}</AlertTitle>
      <AlertDescription>
        <p>
          某个科目还记过相反方向，例如财务费用贷方的利息收入、主营业务收入借方的销售退回。选择该科目后，报表才能列出各项的本年累计；不选则只列净利润。
        </p>
        <OptionalChoice
          className="mt-2 sm:w-72"
          label="记过相反方向的科目"
          placeholder="不选择"
          value={holder}
          options={gap.accounts.map(({ code, name }) => ({ value: code, label: `${code} ${name}` }))}
          onChange={(code) => onName(code ?? '')}
        />
      </AlertDescription>
    </Alert>
  )
}
