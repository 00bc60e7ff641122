import { useId } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import { CityMaintenanceTaxLocationOptions } from '#domain/blockers.ts'
import { SpecialTaxZonePanel } from './special-tax-zone-panel.tsx'
import type { ProfileSection } from './use-profile-editing.ts'
import type { useTaxLocationConfirmation } from './use-tax-location-confirmation.ts'

interface TaxLocationBlockProps extends ProfileSection {
  confirmation: ReturnType<typeof useTaxLocationConfirmation>
}

/** Shows what the service has inferred and lets people confirm it, always of the saved record. */
export function TaxLocationBlock({ saved, isEditing, isLocked, confirmation }: TaxLocationBlockProps) {
  const id = useId()
  const isConfirmed = saved.tax_location_confirmation_status === 'confirmed'
  return (
    <section className="grid gap-3 rounded-card border bg-muted/30 p-3 sm:col-span-2">
      <div className="flex flex-wrap items-start justify-between gap-3">
        <div className="min-w-0 text-sm">
          <h4 className="font-medium text-body">税务所在地{isConfirmed ? '（已确认）' : '（待确认）'}</h4>
          <p>{saved.tax_location_label}</p>
          {saved.tax_location_effective_from && (
            <p className="text-muted-foreground text-xs">自 {saved.tax_location_effective_from} 起生效</p>
          )}
        </div>
        {isEditing && !isConfirmed && (
          <Button
            type="button"
            variant="outline"
            size="sm"
            disabled={isLocked || confirmation.isConfirmingPlace}
            onClick={confirmation.confirmPlace}
          >
            {confirmation.isConfirmingPlace ? '确认中…' : '确认税务所在地'}
          </Button>
        )}
      </div>
      <Field label="城建税纳税人所在地类型" htmlFor={id}>
        <div className="flex flex-wrap gap-2">
          <div className="min-w-48 flex-1">
            <Choice
              id={id}
              label="城建税纳税人所在地类型"
              disabled={isLocked || confirmation.isConfirmingType}
              value={confirmation.type}
              options={CityMaintenanceTaxLocationOptions}
              onChange={confirmation.setType}
            />
          </div>
          {isEditing && !confirmation.isTypeSettled && (
            <Button
              type="button"
              variant="outline"
              disabled={isLocked || confirmation.isConfirmingType}
              onClick={() => confirmation.confirmType()}
            >
              {confirmation.isConfirmingType ? '确认中…' : '确认城建税所在地类型'}
            </Button>
          )}
        </div>
        <p className="text-muted-foreground text-xs">
          行政区划只能给出候选，必须按税务登记所在地确认；小规模纳税人等减免由规则引擎另行计算。
        </p>
      </Field>
      {isConfirmed && (
        <SpecialTaxZonePanel
          workspaceId={saved.id}
          registeredAddress={saved.registered_address}
          isEditing={isEditing}
        />
      )}
    </section>
  )
}
