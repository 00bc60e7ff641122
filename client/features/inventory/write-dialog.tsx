import { WarningIcon } from '@phosphor-icons/react/Warning'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import type { InventoryOverview } from '#domain/inventory/api.ts'
import type { WriteFailure } from './inventory.ts'

export const FailureBox = ({ failure, hint }: { failure: WriteFailure; hint: string }) => (
  <Alert className="col-span-full border-warning/50">
    <WarningIcon aria-hidden className="text-warning" />
    <AlertTitle className="font-bold">{failure.message}</AlertTitle>
    <AlertDescription>{hint}</AlertDescription>
  </Alert>
)

/** What a field for a stock location offers. */
export const locationChoice = (locations: InventoryOverview['locations']) => ({
  options: locations.map(({ id, name }) => ({ value: id, label: name })),
  placeholder: locations.length === 0 ? '业务系统里没有可用仓位' : '选择仓位',
  disabled: locations.length === 0,
})
