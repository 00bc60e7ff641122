import { useState } from 'react'
import { useWork } from '#client/core/query/use-write.ts'
import { confirmCityMaintenanceTaxLocation, confirmTaxLocation } from '#client/core/workspace-changes/tax-location.ts'
import { adoptWorkspace } from '#client/core/workspace-changes/update-workspace.ts'
import type { CityMaintenanceTaxLocationType } from '#domain/blockers.ts'
import type { TaxLocationConfirmation } from '#domain/workspaces/api.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** Both confirmations count at once, whatever becomes of the edited copy. */
export function useTaxLocationConfirmation(saved: Workspace) {
  const savedType = saved.city_maintenance_tax_location_type ?? 'urban'
  const [chosen, setChosen] = useState<CityMaintenanceTaxLocationType | null>(null)
  const type = chosen ?? savedType

  const adopt = ({ confirmation_status, ...answer }: TaxLocationConfirmation) =>
    adoptWorkspace({ ...saved, ...answer, tax_location_confirmation_status: confirmation_status })
  const place = useWork(() => confirmTaxLocation(saved.id), {
    action: '确认税务所在地',
    done: '税务所在地已确认',
    onDone: adopt,
  })
  const kind = useWork(
    (wanted: CityMaintenanceTaxLocationType) =>
      confirmCityMaintenanceTaxLocation(saved.id, wanted, saved.tax_location_label || saved.registered_address || null),
    {
      action: '确认城建税所在地类型',
      done: '城建税所在地类型已确认',
      onDone: (answer) => {
        adopt(answer)
        setChosen(null)
      },
    },
  )
  return {
    type,
    setType: setChosen,
    /** The saved type stands confirmed, and nothing else is chosen. */
    isTypeSettled: saved.city_maintenance_tax_location_type_status === 'confirmed' && type === savedType,
    isConfirmingPlace: place.isPending,
    isConfirmingType: kind.isPending,
    confirmPlace: () => place.mutate(),
    confirmType: (wanted: CityMaintenanceTaxLocationType = type) => {
      setChosen(wanted)
      kind.mutate(wanted)
    },
  }
}
