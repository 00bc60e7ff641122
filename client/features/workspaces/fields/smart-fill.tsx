import { JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import { type ExtractedRegistration, normalizeExtractedRegistration } from '#domain/registration/index.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { factsRead } from './facts-read.ts'
import { SmartFillDialog } from './smart-fill-dialog.tsx'

/** Somebody without a licence has nothing to read from. */
export const canSmartFill = ({ jurisdiction_profile: profile, entity_type }: Workspace): boolean =>
  Object.hasOwn(JurisdictionConfig, profile.jurisdiction) && entity_type !== 'freelancer'

const frameworkFields = ['accounting_framework', 'accounting_standard']

interface SmartFillProps {
  /** What counts until it is saved: a framework that was settled stays. */
  company: Workspace
  /** What the form shows now. */
  shown?: Workspace
  onApply: (changed: Partial<Workspace>) => void
}

/** Fills a form about the company from a licence, certificate or card. */
export function SmartFill({ company, shown = company, onApply }: SmartFillProps) {
  const { jurisdiction, accounting_framework: framework } = company.jurisdiction_profile
  const settled = framework ? frameworkFields : []
  const apply = (fields: ExtractedRegistration) => {
    const fitting = Object.entries(normalizeExtractedRegistration(fields, jurisdiction))
    const free = Object.fromEntries(fitting.filter(([name]) => !settled.includes(name)))
    onApply(factsRead(free, shown.jurisdiction_profile))
  }
  return (
    <SmartFillDialog
      workspaceId={company.id}
      jurisdiction={jurisdiction}
      existingValues={{ ...shown, ...shown.jurisdiction_profile }}
      protectedFields={settled}
      onApply={apply}
    />
  )
}
