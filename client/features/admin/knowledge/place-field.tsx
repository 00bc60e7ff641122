/*
 * Offers place names beneath the jurisdiction field of the knowledge form while leaving what is
 * typed as it stands. The watched text, trimmed and debounced, becomes a region search unless it
 * is empty or one of the fixed entries; the regions found join those entries in a native datalist,
 * tied to the input by a generated id.
 */
import { useId } from 'react'
import { type Control, useWatch } from 'react-hook-form'
import { CachePolicies } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { BoundField } from '#client/ui/form-fields.tsx'
import { Input } from '#client/ui/input.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { regionsApi } from '#domain/regions/api.ts'
import type { TypedEntry } from './typed-entry.ts'

const countries = ['中国大陆', '香港', '澳门', '美国']

/** Typed freely, and taken where it names a place that companies can lie in: provinces, cities and districts. */
export function PlaceField<Sent>({ control }: { control: Control<TypedEntry, unknown, Sent> }) {
  const proposals = useId()
  const wanted = useDebouncedValue(useWatch({ control, name: 'jurisdiction' }).trim())
  const isLookedUp = wanted !== '' && !countries.includes(wanted)
  const { data } = useRead(
    'regions',
    regionsApi.search,
    { query: { q: wanted } },
    { ...CachePolicies.LONG, enabled: isLookedUp },
  )
  // Gated by the same test as the read, so an empty field or '香港' brings up just the four fixed
  // entries, whatever data holds. Sub-districts are too fine for a jurisdiction and are dropped.
  const places = isLookedUp ? (data?.items ?? []).filter(({ level }) => level !== 'sub_district') : []
  return (
    <>
      <BoundField control={control} name="jurisdiction" label="适用地区 *">
        {(field) => (
          <Input
            {...field}
            placeholder="中国大陆"
            autoComplete="off"
            list={proposals}
            className="[&::-webkit-calendar-picker-indicator]:hidden!"
          />
        )}
      </BoundField>
      <datalist id={proposals}>
        {[...countries, ...places.map(({ path, name }) => path ?? name)].map((place) => (
          <option key={place} value={place} />
        ))}
      </datalist>
    </>
  )
}
