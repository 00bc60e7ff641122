/*
 * Connects the tax calculators to the API: VAT and income tax calculations, figures read from the
 * books, and the history of calculations. Each calculation turns the request's figures and the
 * answer into a summary and hands it to the caller's callback. A failure is first offered to
 * `routeToBlockerFix` with a way to repeat the same request; for VAT, a rule change within the
 * period is picked out before that.
 */
import { routeToBlockerFix } from '#client/core/errors/blocker-slot.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite, type Write } from '#client/core/query/use-write.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import type { Day } from '#domain/dates.ts'
import { taxCalculationsApi, VAT_RULE_CHANGES, type VatPart } from '#domain/tax/calculations/api.ts'
import { figuresFromBooks } from '#domain/tax/calculations/income-tax-request.ts'
import {
  type IncomeTaxCalculationSummary,
  incomeTaxSummary,
  type VatCalculationSummary,
  vatSummary,
} from '#domain/tax/calculations/summaries.ts'

/**
 * The same key under which `useTaxCalculationHistory` reads, so a finished calculation renews the
 * history. The two have to change together.
 */
const refreshes = ['tax_calculations']

interface VatAnswers {
  /** Also of a calculation that could only go on once an obstacle was out of the way. */
  onResult: (summary: VatCalculationSummary, end: Day) => void
  /** The rule has changed within the period, whose parts have to be told apart. */
  onParts: (parts: VatPart[]) => void
}

export function useVatCalculation({ onResult, onParts }: VatAnswers) {
  const action = '计算增值税'
  // The type is written out because `calculation` is used inside its own initializer, in `retry`,
  // where TypeScript cannot infer it. The use itself is fine, as `retry` runs after the
  // assignment.
  const calculation: Write<typeof taxCalculationsApi.vat> = useWrite(taxCalculationsApi.vat, {
    action,
    done: '增值税计算完成',
    refreshes,
    // Figures and end date come from the request that was sent, not from the form, which may have
    // been edited since.
    onDone: (answer, { body }) => onResult(vatSummary(body.financial_data, answer), body.period_end_date),
    tellFailure: (error, asked) => {
      // A rule change is not a failure to announce but a question back to the user: the parts of
      // the period go to `onParts`, and `true` marks the error as dealt with. For any other error
      // the result of `routeToBlockerFix` decides.
      const isChanged = error instanceof ApiError && error.code === VAT_RULE_CHANGES
      if (isChanged) onParts((error.data as { periods: VatPart[] }).periods)
      return isChanged || routeToBlockerFix(error, { action, retry: () => calculation.mutate(asked) })
    },
  })
  return calculation
}

export function useIncomeTaxCalculation(
  onResult: (summary: IncomeTaxCalculationSummary, period: { type: 'quarterly' | 'annual'; end: Day }) => void,
) {
  const action = '计算企业所得税'
  const calculation: Write<typeof taxCalculationsApi.incomeTax> = useWrite(taxCalculationsApi.incomeTax, {
    action,
    done: '企业所得税计算完成',
    refreshes,
    onDone: (answer, { body }) =>
      onResult(incomeTaxSummary(body.financial_data, answer), { type: body.period, end: body.period_end_date }),
    // `asked` is the original request, so a retry repeats exactly what was submitted, and its
    // result arrives through the same `onDone`.
    tellFailure: (error, asked) => routeToBlockerFix(error, { action, retry: () => calculation.mutate(asked) }),
  })
  return calculation
}

/** The income statement of a period as entries of the form. */
export function useIncomeStatementBasis(period_id: string) {
  const workspace_id = useWorkspaceId()
  // An empty id means that no period is chosen yet, so nothing is requested. Without placeholder
  // data, figures of the previous period cannot pass for those of a newly chosen one.
  const asked = useRead(
    'tax-data-extraction',
    taxCalculationsApi.incomeBasis,
    { body: { workspace_id, period_id } },
    { enabled: period_id !== '', placeholderData: undefined },
  )
  // The conversion waits for an answer; until then `data` stays `undefined`, which callers use as
  // the sign that there is nothing to fill in.
  return { ...asked, data: asked.data && figuresFromBooks(asked.data) }
}

export const useTaxCalculationHistory = () => useRead('tax_calculations', taxCalculationsApi.list)
