import { CachePolicies } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { toast } from '#client/ui/toaster.tsx'
import { demandLettersApi } from '#domain/legal/letters/api.ts'
import { type Cents, toDecimal } from '#domain/money.ts'

/** Of contracts, so whatever changes those changes these. */
export const useOverdueDebts = () => useRead('contracts', demandLettersApi.debts).data?.debts ?? []

export const useGenerateDemandLetter = () => useWrite(demandLettersApi.generate, { action: '生成催款函' })

export const useSaveDemandLetter = () =>
  useWrite(demandLettersApi.save, {
    action: '保存催款函记录',
    refreshes: ['legal-reminders'],
    onDone: ({ limitation_deadline: day, has_lapsed }) =>
      has_lapsed
        ? toast('催款函已保存', {
            variant: 'warning',
            description: `按利息起算日推算，诉讼时效已于 ${day} 届满，催款函不能使其恢复。`,
          })
        : toast(`催款函已保存，时效截止日：${day}`, { variant: 'success' }),
  })

/** How a claim of this size is best enforced. */
export const useDemandLetterLegalPath = (amount: Cents, interestStart: string) =>
  useRead(
    'legal-path',
    demandLettersApi.legalPath,
    { query: { amount: toDecimal(amount), ...(interestStart && { interest_start_date: interestStart }) } },
    { ...CachePolicies.LONG, enabled: amount > 0n },
  )
