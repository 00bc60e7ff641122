import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { GearSixIcon } from '@phosphor-icons/react/GearSix'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import type { ComponentProps, ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar, CardContent } from '#client/ui/card.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { entityIdentifierLabel, missingWorkspaceProfileFields } from '#domain/jurisdictions/index.ts'
import { enterpriseScaleLabel, entityNameLabel, taxpayerTypeLabel } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** The company as it withholds income tax from the people whom it pays: what its monthly declarations say of itself. */
export default function WithholdingAgentPanel() {
  const company = useWorkspace().currentWorkspace
  if (!company)
    return (
      <Card>
        <p className="p-card text-muted-foreground text-sm">未选择工作区</p>
      </Card>
    )
  return (
    <div className="grid grid-cols-1 gap-3">
      <Particulars company={company} />
      <Card>
        <CardBar title="说明" />
        <div className="grid gap-2 p-card text-muted-foreground text-sm">
          <p>
            <strong className="text-foreground">扣缴义务人</strong>
            是指向个人支付所得的单位或个人，负有代扣代缴个人所得税的法律义务。
          </p>
          <p>企业作为扣缴义务人，需要在每月申报个人所得税时填报上述信息。系统将在导出申报表时自动填入这些信息。</p>
          <ul className="list-disc pl-5">
            <li>统一社会信用代码：企业唯一识别码</li>
            <li>纳税人类型：影响增值税计税方法，与个税申报无直接关系</li>
            <li>企业规模：用于判断适用的个税申报简化政策</li>
          </ul>
        </div>
      </Card>
    </div>
  )
}

function Particulars({ company }: { company: Workspace }) {
  const navigate = useNavigate()
  const needs = [
    ...(company.legal_name ? [] : [entityNameLabel(company.entity_type)]),
    ...(company.unified_social_credit_code ? [] : [entityIdentifierLabel(company.entity_type)]),
  ]
  const gaps = missingWorkspaceProfileFields(company)
  const isComplete = needs.length + gaps.length === 0
  return (
    <Card>
      <CardBar title="扣缴义务人信息">
        {isComplete ? (
          <ToneBadge tone="success" className="gap-1">
            <CheckCircleIcon aria-hidden />
            信息完整
          </ToneBadge>
        ) : (
          <ToneBadge tone="destructive" className="gap-1">
            <WarningCircleIcon aria-hidden />
            信息不完整
          </ToneBadge>
        )}
      </CardBar>
      <CardContent className="grid gap-4 pt-card">
        {!isComplete && (
          <Alert>
            <WarningCircleIcon aria-hidden />
            <AlertDescription>
              {needs.length > 0 && `扣缴申报需要：${needs.join('、')}。`}
              {gaps.length > 0 && `工作区资料待完善：${gaps.join('、')}。`}
              请在工作区设置中完善企业信息，以确保个税申报的准确性。
            </AlertDescription>
          </Alert>
        )}
        <Section title="基本信息">
          <Known name="企业名称">{company.legal_name}</Known>
          <Known name="统一社会信用代码" isCode>
            {company.unified_social_credit_code}
          </Known>
          <Known name="税务登记号" isCode>
            {company.tax_registration_number}
          </Known>
          <Known name="法定代表人">{company.legal_representative}</Known>
          <Known name="注册地址" isWide>
            {company.registered_address}
          </Known>
          <Known name="联系电话">{company.contact_phone}</Known>
        </Section>
        <Section title="税务分类">
          <Known name="纳税人类型">{company.taxpayer_type && taxpayerTypeLabel(company.taxpayer_type)}</Known>
          <Known name="企业规模">{company.enterprise_scale && enterpriseScaleLabel(company.enterprise_scale)}</Known>
        </Section>
        <div className="flex flex-wrap items-center gap-3 border-t pt-4">
          <Button type="button" variant="outline" onClick={() => navigate('/settings/workspace/general')}>
            <GearSixIcon aria-hidden />
            前往设置修改
          </Button>
          <p className="text-muted-foreground text-sm">
            扣缴义务人信息来自工作区设置，如需修改请前往"设置 → 工作区信息"
          </p>
        </div>
      </CardContent>
    </Card>
  )
}

const Known = (props: ComponentProps<typeof Fact>) => <Fact missing="未设置" {...props} />

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-3">
    <h3 className="font-medium text-sm">{title}</h3>
    <dl className="grid gap-x-6 gap-y-3 text-sm sm:grid-cols-2">{children}</dl>
  </section>
)
