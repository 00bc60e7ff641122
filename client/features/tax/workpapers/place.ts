import type { ComponentType } from 'react'
import type { z } from 'zod'
import type { Day } from '#domain/dates.ts'
import type { Option } from '#domain/options.ts'
import type { hkProfitsTaxWorkpapersApi, moComplementaryTaxWorkpapersApi } from '#domain/tax/workpapers/api.ts'
import type { NewHkWorkpaper, NewMoWorkpaper } from '#domain/tax/workpapers/inputs.ts'
import type { WorkpaperKind } from '#domain/tax/workpapers/kinds.ts'

/** What every read of workpapers belongs to. */
export const family = 'tax-workpapers'

/** Comes from a day of the form until somebody types it, since a workpaper can't be corrected later. */
export interface Follows {
  day: string
  by: (day: Day) => string
}

export interface TypedField {
  name: string
  label: string
  type: 'text' | 'day' | 'amount' | 'choice'
  options?: readonly Option[]
  follows?: Follows
}

export interface PlaceNote {
  title: string
  text: string
  links?: readonly { label: string; href: string }[]
}

type Typed = Record<string, string>

export interface ReviewProps {
  id: string
  onClose: () => void
}

/** In what the workpapers of Hong Kong and Macau differ on the screen. */
export interface WorkpaperPlace {
  kind: WorkpaperKind
  api: typeof hkProfitsTaxWorkpapersApi | typeof moComplementaryTaxWorkpapersApi
  title: string
  line: string
  notApplicable: string
  notes: readonly PlaceNote[]
  creation: {
    title: string
    description: string
    schema: z.ZodType<z.output<typeof NewHkWorkpaper> | z.output<typeof NewMoWorkpaper>, Typed>
    fields: readonly TypedField[]
    start: (today: Day) => Typed
  }
  evidence: {
    description: string
    sourceLabel: string
    hashLabel: string
    retentionLabel: string
    firstRole: string
    /** The next registration begins with the role that was chosen last. */
    keepsRole?: boolean
    done: string
  }
  Review: ComponentType<ReviewProps>
  /** Where a hash index can be taken along. */
  ExportButton?: ComponentType<{ id: string }>
}
