/*
 * Puts a picked region into one of the two address fields of the surrounding form.
 */
import { useFormContext } from 'react-hook-form'
import { withRegion } from '#domain/regions/index.ts'
import { useCompanyForm } from './company-form.tsx'
import { RegionPicker } from './region-picker.tsx'

/** Begins an address of the form with a region that is picked. */
export function AddressRegion({ of }: { of: 'registered_address' | 'invoice_address' }) {
  const { isLocked } = useCompanyForm()
  const { getValues, setValue } = useFormContext()
  // The address is read at the moment of picking, so text typed since the last render is kept. A
  // pick without a path counts as an empty one.
  return (
    <RegionPicker
      disabled={isLocked}
      placeholder="按省 / 市 / 区 / 街道选择，快速填入行政区划"
      onChange={({ path = '' }) => setValue(of, withRegion(getValues(of), path), { shouldDirty: true })}
    />
  )
}
