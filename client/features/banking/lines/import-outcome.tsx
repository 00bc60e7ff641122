/*
 * Shows what came of a bank statement import, either as counts with the first error texts or, when
 * the import failed as a whole, as one reason. Both alerts are drawn from their props alone and
 * hold no state.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import type { BankStatementImport } from '#domain/banking/lines/api.ts'

/**
 * Limits the error texts that are listed, not the count: with 4 errors the summary says 4 and the
 * list shows three.
 */
const mostErrors = 3

export function ImportOutcome({ outcome: { imported, skipped, errors } }: { outcome: BankStatementImport }) {
  // Failures are counted from the error texts, one each. The total is summed here too, so 12
  // imported, 4 failed and 3 skipped give 19; the skipped part is left out when it is 0.
  const failed = errors.length
  return (
    <Alert>
      {failed === 0 ? (
        <CheckCircleIcon aria-hidden className="text-success" />
      ) : (
        <WarningIcon aria-hidden className="text-warning" />
      )}
      <AlertTitle>导入完成</AlertTitle>
      <AlertDescription>
        <p className="tabular-nums">
          成功: {imported} 条 | 失败: {failed} 条 |{skipped > 0 && ` 跳过: ${skipped} 条 |`}总计:{' '}
          {imported + failed + skipped} 条
        </p>
        {failed > 0 && (
          <>
            {imported === 0 && <p className="mt-1.5">没有导入任何流水，请修改文件后重新导入。</p>}
            <p className="mt-1.5">错误详情：</p>
            <ul className="list-disc break-words pl-5">
              {errors.slice(0, mostErrors).map((error) => (
                <li key={error}>{error}</li>
              ))}
            </ul>
          </>
        )}
      </AlertDescription>
    </Alert>
  )
}

export const ImportFailure = ({ reason }: { reason: string }) => (
  <Alert variant="destructive">
    <WarningIcon aria-hidden />
    <AlertTitle>导入失败</AlertTitle>
    <AlertDescription className="break-words">{reason}</AlertDescription>
  </Alert>
)
