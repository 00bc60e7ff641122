/*
 * Has the first period's opening balances validated and, when debit and credit differ, shows both
 * totals with a link to the opening balances page.
 */
import { Link } from 'react-router'
import { WarningBar } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { useFirstPeriod, useValidateOpeningBalances } from './opening-balances.ts'

/** For screens of balances, which don't add up while the opening ones differ. */
export function OpeningNotice() {
  // Without a first period the query stays disabled, so `check` is undefined and nothing is drawn.
  const { data: check } = useValidateOpeningBalances(useFirstPeriod().data?.id ?? '')
  if (!check || check.debit_credit_balanced) return null
  return (
    <WarningBar
      title="期初余额借贷不平"
      text={`借方合计 ${check.total_debit}，贷方合计 ${check.total_credit}，各科目余额因此不平衡；调平之前不能结账。`}
    >
      <Button asChild variant="link" size="sm">
        <Link to="/opening-balances">去调整</Link>
      </Button>
    </WarningBar>
  )
}
