/*
 * Shows the tax warnings for the date and lines of the voucher being typed, an alert for each, and
 * takes no room when there are none.
 */
import { InfoIcon } from '@phosphor-icons/react/Info'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { useTaxWarnings } from './entry-help.ts'
import type { ManualEntry } from './manual-entry.ts'

/**
 * A type that isn't listed finds no title here, which also decides its look: it gets the info icon
 * and the title 税务提示 instead of the warning icon.
 */
const titles: Partial<Record<string, string>> = { error: '税务合规错误', warning: '税务合规提醒' }

export function TaxComplianceWarnings({ entry }: { entry: ManualEntry }) {
  const warnings = useTaxWarnings(entry.date, entry.lines)
  if (warnings.length === 0) return null
  return (
    <div className="grid gap-2 border-t p-3">
      {warnings.map(({ type, code, message }) => (
        <Alert key={code} variant={type === 'error' ? 'destructive' : 'default'}>
          {titles[type] ? (
            <WarningIcon aria-hidden className="text-warning" />
          ) : (
            <InfoIcon aria-hidden className="text-info" />
          )}
          <AlertTitle>{titles[type] ?? '税务提示'}</AlertTitle>
          <AlertDescription>{message}</AlertDescription>
        </Alert>
      ))}
    </div>
  )
}
