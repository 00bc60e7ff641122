import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import type { ComponentType } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '#client/ui/accordion.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { MobileActionBar } from '#client/ui/mobile-action-bar.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { CompanyForm } from '../fields/company-form.tsx'
import { JurisdictionFields } from '../fields/jurisdiction-fields.tsx'
import { KnownFacts } from '../fields/known-facts.tsx'
import { OperatingFields } from '../fields/operating-fields.tsx'
import { canSmartFill, SmartFill } from '../fields/smart-fill.tsx'
import { AccountingSettingsSection } from './accounting-settings-section.tsx'
import { BasicInfoSection } from './basic-info-section.tsx'
import { ContactBillingSection } from './contact-billing-section.tsx'
import { EditingButtons } from './editing-buttons.tsx'
import { EntityRegistrationSection } from './entity-registration-section.tsx'
import { readMode } from './read-mode.ts'
import { type ProfileSection, useProfileEditing } from './use-profile-editing.ts'
import { WorkspaceStatusSection } from './workspace-status-section.tsx'

const sections: readonly [value: string, title: string, Section: ComponentType<ProfileSection>][] = [
  ['basic', '基本信息', BasicInfoSection],
  ['jurisdiction', '注册地与账簿', () => <JurisdictionFields />],
  ['business', '经营主体与登记类别', EntityRegistrationSection],
  ['operating', '经营与结算属性', OperatingFields],
  ['contact', '联系信息', ContactBillingSection],
  ['accounting', '会计设置', AccountingSettingsSection],
  ['status', '状态信息', WorkspaceStatusSection],
]

/** The company's profile, read or edited. A new company gets a new editor, so nothing is saved into the wrong one. */
export function CurrentWorkspaceEditor({ workspace }: { workspace: Workspace }) {
  const { section, mode, edit, buttons } = useProfileEditing(workspace)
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
          {canManageSettings && !buttons.isPending && canSmartFill(section.saved) && (
            <SmartFill company={section.saved} shown={section.shown} onApply={edit} />
          )}
          {!isEditing && (
            <Button type="button" variant="outline" disabled={!canManageSettings} onClick={() => edit()}>
              <PencilSimpleIcon aria-hidden />
              编辑
            </Button>
          )}
          {isEditing && !isMobile && <EditingButtons {...buttons} />}
        </div>
      </CardHeader>
      <CardContent className={cn(!isEditing && readMode)}>
        <CompanyForm {...mode}>
          <Accordion type="multiple" defaultValue={['basic', 'jurisdiction']}>
            {sections.map(([value, title, Section]) => (
              <AccordionItem key={value} value={value}>
                <AccordionTrigger>{title}</AccordionTrigger>
                <AccordionContent className="pt-0.5">
                  <KnownFacts>
                    <Section {...section} />
                  </KnownFacts>
                </AccordionContent>
              </AccordionItem>
            ))}
          </Accordion>
        </CompanyForm>
      </CardContent>
      {isEditing && isMobile && (
        <MobileActionBar>
          <EditingButtons {...buttons} />
        </MobileActionBar>
      )}
    </Card>
  )
}
