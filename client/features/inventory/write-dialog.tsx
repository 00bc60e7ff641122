import { WarningIcon } from '@phosphor-icons/react/Warning'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import type { InventoryOverview } from '#domain/inventory/api.ts'
import type { WriteFailure } from './inventory.ts'

export const FailureBox = ({ failure, hint }: { failure: WriteFailure; hint: string }) => (
  <Alert className="border-warning/50">
    <WarningIcon aria-hidden className="text-warning" />
    <AlertTitle className="font-bold">{failure.message}</AlertTitle>
    <AlertDescription>{hint}</AlertDescription>
  </Alert>
)

interface LocationSelectProps {
  id: string
  locations: InventoryOverview['locations']
  value: string
  onChange: (id: string) => void
}

export const LocationSelect = ({ id, locations, value, onChange }: LocationSelectProps) => (
  <Select value={value} onValueChange={onChange} disabled={locations.length === 0}>
    <SelectTrigger id={id}>
      <SelectValue placeholder={locations.length === 0 ? '业务系统里没有可用仓位' : '选择仓位'} />
    </SelectTrigger>
    <SelectContent>
      {locations.map((location) => (
        <SelectItem key={location.id} value={location.id}>
          {location.name}
        </SelectItem>
      ))}
    </SelectContent>
  </Select>
)
