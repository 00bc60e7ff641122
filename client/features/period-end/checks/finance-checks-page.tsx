import { useEffect, useRef, useState } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { usePeeks } from '#client/features/ledgers/index.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { useFinanceDataQuality } from './data-quality.ts'
import { DuplicateBankLinesCard } from './duplicate-bank-lines-card.tsx'
import { DuplicateVouchersCard } from './duplicate-vouchers-card.tsx'
import { PreCloseChecklist } from './pre-close-checklist.tsx'
import { PrepaymentGuidanceCard } from './prepayment-guidance-card.tsx'
import { ReceivablesCard } from './receivables-card.tsx'
import { type Reversal, ReversalNotice } from './reversal-notice.tsx'
import { ReverseBalancesCard } from './reverse-balances-card.tsx'

/** Why the figures can't be trusted yet, with the way to each record behind a reason. */
export default function FinanceChecksPage() {
  const answer = useFinanceDataQuality(useSearchParams()[0].get('periodId'))
  const { start_date, end_date } = answer.data?.period ?? {}
  const days = start_date && end_date ? { startDate: start_date, endDate: end_date } : undefined
  const { drawer, ...peeks } = usePeeks({ ...answer, data: days })
  const [reversal, setReversal] = useState<Reversal | null>(null)
  useNamedSection(answer.data !== undefined)
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <ListState list={answer} what="核对数据" failure="核对数据加载失败">
        {(answer) => (
          <>
            <PreCloseChecklist answer={answer} />
            <PrepaymentGuidanceCard answer={answer} />
            {reversal && (
              <ReversalNotice reversal={reversal} onOpenEntry={peeks.onOpenEntry} onDismiss={() => setReversal(null)} />
            )}
            <ReceivablesCard answer={answer} {...peeks} />
            <ReverseBalancesCard answer={answer} {...peeks} />
            <DuplicateBankLinesCard answer={answer} {...peeks} />
            <DuplicateVouchersCard answer={answer} {...peeks} onReversed={setReversal} />
          </>
        )}
      </ListState>
      {drawer}
    </PageContainer>
  )
}

/** Shows the part of the page that the address names, once for each time that a link leads there. */
function useNamedSection(isDrawn: boolean): void {
  const { hash, key } = useLocation()
  const shown = useRef('')
  useEffect(() => {
    if (!isDrawn || !hash || shown.current === key) return
    shown.current = key
    const isCalm = window.matchMedia('(prefers-reduced-motion: reduce)').matches
    document.getElementById(hash.slice(1))?.scrollIntoView({ behavior: isCalm ? 'auto' : 'smooth' })
  }, [isDrawn, hash, key])
}
