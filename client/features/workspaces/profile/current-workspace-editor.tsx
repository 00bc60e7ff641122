import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import type { ComponentType } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '#client/ui/accordion.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { MobileActionBar } from '#client/ui/mobile-action-bar.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { NormalizedRegistration } from '#domain/registration/index.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { JurisdictionProfileSection } from '../create/jurisdiction-profile-section.tsx'
import { OperatingProfileSection } from '../create/operating-profile-section.tsx'
import { createSmartFillApplier, frameworkFields } from '../fields/smart-fill.ts'
import { SmartFillDialog } from '../fields/smart-fill-dialog.tsx'
import { AccountingSettingsSection } from './accounting-settings-section.tsx'
import { BasicInfoSection } from './basic-info-section.tsx'
import { ContactBillingSection } from './contact-billing-section.tsx'
import { EditingButtons } from './editing-buttons.tsx'
import { EntityRegistrationSection } from './entity-registration-section.tsx'
import { readMode } from './read-mode.ts'
import { type ProfileSection, useProfileEditing } from './use-profile-editing.ts'
import { WorkspaceStatusSection } from './workspace-status-section.tsx'

const RegistrationLedgerSection = ({ shown, isLocked, change }: ProfileSection) => (
  <JurisdictionProfileSection
    locked
    disabled={isLocked}
    value={shown.jurisdiction_profile}
    onChange={(jurisdiction_profile) => change({ jurisdiction_profile })}
  />
)

const OperatingSettlementSection = ({ shown, isLocked, change }: ProfileSection) => (
  <OperatingProfileSection
    disabled={isLocked}
    value={shown.operating_profile}
    onChange={(operating_profile) => change({ operating_profile })}
  />
)

const sections: readonly [value: string, title: string, Section: ComponentType<ProfileSection>][] = [
  ['basic', '基本信息', BasicInfoSection],
  ['jurisdiction', '注册地与账簿', RegistrationLedgerSection],
  ['business', '经营主体与登记类别', EntityRegistrationSection],
  ['operating', '经营与结算属性', OperatingSettlementSection],
  ['contact', '联系信息', ContactBillingSection],
  ['accounting', '会计设置', AccountingSettingsSection],
  ['status', '状态信息', WorkspaceStatusSection],
]

/** The company's profile, read or edited. A new company gets a new editor, so nothing is saved into the wrong one. */
export function CurrentWorkspaceEditor({ workspace }: { workspace: Workspace }) {
  const { section, edit, ...editing } = useProfileEditing(workspace)
  const { canManageSettings } = usePermissions()
  const isMobile = useIsMobile()
  const { isEditing } = section
  return (
    <Card className={isEditing && isMobile ? 'mb-20' : undefined}>
      <CardHeader className="flex-row flex-wrap items-start justify-between gap-3">
        <div>
          <CardTitle>当前工作区</CardTitle>
          <CardDescription>管理您当前的工作区信息</CardDescription>
        </div>
        <div className="flex flex-wrap gap-2">
          {canManageSettings && !editing.isPending && <SmartFill section={section} edit={edit} />}
          {!isEditing && (
            <Button type="button" variant="outline" disabled={!canManageSettings} onClick={() => edit()}>
              <PencilSimpleIcon aria-hidden />
              编辑
            </Button>
          )}
          {isEditing && !isMobile && <EditingButtons {...editing} />}
        </div>
      </CardHeader>
      <CardContent className={cn(!isEditing && readMode)}>
        <Accordion type="multiple" defaultValue={['basic', 'jurisdiction']}>
          {sections.map(([value, title, Section]) => (
            <AccordionItem key={value} value={value}>
              <AccordionTrigger>{title}</AccordionTrigger>
              <AccordionContent className="p-0.5 pb-accordion-content-bottom">
                <Section {...section} />
              </AccordionContent>
            </AccordionItem>
          ))}
        </Accordion>
      </CardContent>
      {isEditing && isMobile && (
        <MobileActionBar>
          <EditingButtons {...editing} />
        </MobileActionBar>
      )}
    </Card>
  )
}

interface SmartFillProps {
  section: ProfileSection
  edit: (changed: Partial<Workspace>) => void
}

/** Opens the edit mode with what was read laid over the record; nothing is saved yet. */
function SmartFill({ section: { saved, shown }, edit }: SmartFillProps) {
  const { jurisdiction, accounting_framework: framework } = saved.jurisdiction_profile
  const apply = (fields: NormalizedRegistration) => {
    const { legal_identifier_type: _, legal_identifier, tax_identifier, accounting_framework, ...plain } = fields
    const identity = { legal_identifier, tax_identifier, accounting_framework }
    const told = Object.fromEntries(Object.entries(identity).filter(([, value]) => value !== undefined))
    edit({ ...plain, jurisdiction_profile: { ...shown.jurisdiction_profile, ...told } })
  }
  const { eligible, applyFields } = createSmartFillApplier({
    jurisdiction,
    entityType: saved.entity_type,
    existingAccountingFramework: framework,
    onApply: apply,
  })
  return eligible ? (
    <SmartFillDialog
      workspaceId={saved.id}
      jurisdiction={jurisdiction}
      existingValues={{ ...shown, ...shown.jurisdiction_profile }}
      protectedFields={framework ? frameworkFields : []}
      onApply={applyFields}
    />
  ) : null
}
