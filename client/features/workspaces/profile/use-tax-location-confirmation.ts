import { useMutation } from '@tanstack/react-query'
import { useState } from 'react'
import { reportError, showSuccess } from '#client/core/errors/report.ts'
import { confirmCityMaintenanceTaxLocation, confirmTaxLocation } from '#client/core/workspace/tax-location.ts'
import { adoptWorkspace } from '#client/core/workspace/update-workspace.ts'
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
  const place = useMutation({
    mutationFn: () => confirmTaxLocation(saved.id),
    onSuccess: (answer) => {
      adopt(answer)
      showSuccess('税务所在地已确认')
    },
    onError: (error) => reportError(error, { action: '确认税务所在地' }),
  })
  const kind = useMutation({
    mutationFn: (wanted: CityMaintenanceTaxLocationType) =>
      confirmCityMaintenanceTaxLocation(saved.id, wanted, saved.tax_location_label || saved.registered_address || null),
    onSuccess: (answer) => {
      adopt(answer)
      setChosen(null)
      showSuccess('城建税所在地类型已确认')
    },
    onError: (error) => reportError(error, { action: '确认城建税所在地类型' }),
  })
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
