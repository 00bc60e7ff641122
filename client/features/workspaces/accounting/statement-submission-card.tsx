/*
 * Lets a company in mainland China tick which financial statements it submits quarterly and which
 * annually; companies elsewhere get a notice instead. Ticks are read from the shown profile and
 * written back through change, so this card saves nothing itself. The jurisdiction and the start
 * date of the software come from the saved record, which unsaved edits don't touch.
 */
import { useId } from 'react'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Label } from '#client/ui/label.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { type ReportFrequency, reportFrequencyOf, StatementKinds } from '#domain/workspaces/settings.ts'
import { JurisdictionFeatureNotice } from '../jurisdiction-feature-notice.tsx'
import type { ProfileSection } from '../profile/use-profile-editing.ts'

/**
 * Each key must name a field of ReportFrequency, which satisfies checks at compile time, while as
 * const keeps the literal types needed to index the frequency. Every row here becomes one
 * fieldset.
 */
const cycles = [
  { key: 'quarterly', label: '按季报送' },
  { key: 'annually', label: '按年报送' },
] as const satisfies readonly { key: keyof ReportFrequency; label: string }[]

export function StatementSubmissionCard({ saved, shown, isLocked, change }: ProfileSection) {
  // Called ahead of the early return below, because React needs the same hooks in the same order
  // on every render, whatever the jurisdiction.
  const id = useId()
  // Judged by the saved record and not the shown one, so an edit in progress can't swap the card
  // for the notice.
  const jurisdiction = jurisdictionOf(saved)
  if (jurisdiction !== 'CN') {
    return (
      <JurisdictionFeatureNotice
        jurisdiction={jurisdiction}
        title="财务报告与税务工作底稿"
        description="财务报告框架来自工作区基本信息；年度税务资料通过对应工作底稿整理，并保留专业复核边界。"
      />
    )
  }
  const frequency = reportFrequencyOf(shown.settings)
  // Takes the kind out first and appends it only when it is switched on, so a kind can't appear
  // twice in a cycle. With ['a', 'b'] in a cycle, switching 'a' on gives ['b', 'a'], and switching
  // it off gives ['b']. The order therefore follows the clicks and not StatementKinds.
  const toggle = (cycle: keyof ReportFrequency, kind: string, isOn: boolean) => {
    const others = frequency[cycle].filter((one) => one !== kind)
    // Builds a new object in which the other cycle keeps its list; the frequency that was read is
    // left unchanged.
    const report_frequency = { ...frequency, [cycle]: isOn ? [...others, kind] : others }
    change({ settings: { ...shown.settings, tax_filing: { report_frequency } } })
  }
  // The same statement kinds are listed under both cycles, so a checkbox id needs the cycle's key
  // as well as the kind, or a label could point at the box of the other cycle. The comparison with
  // true turns an indeterminate state into off.
  return (
    <Card>
      <CardHeader>
        <CardTitle>财务报表报送设置</CardTitle>
        <CardDescription>配置向税务机关报送财务报表的周期和类型</CardDescription>
      </CardHeader>
      <CardContent className="grid gap-4">
        <Alert>
          <AlertDescription>
            根据《会计法》和税务机关要求，企业需要定期报送财务报表。小企业通常按季度报送，大中型企业可能需要按月报送。
          </AlertDescription>
        </Alert>
        <div className="grid gap-4 sm:grid-cols-2">
          {cycles.map(({ key, label }) => (
            <fieldset key={key}>
              <legend className="mb-2 font-medium text-body">{label}</legend>
              <div className="grid gap-2.5">
                {StatementKinds.map((kind) => (
                  <div key={kind.value} className="flex items-center gap-2">
                    <Checkbox
                      id={id + key + kind.value}
                      disabled={isLocked}
                      checked={frequency[key].includes(kind.value)}
                      onCheckedChange={(checked) => toggle(key, kind.value, checked === true)}
                    />
                    <Label htmlFor={id + key + kind.value} className="font-normal">
                      {kind.label}
                    </Label>
                  </div>
                ))}
              </div>
            </fieldset>
          ))}
        </div>
        <SoftwareFacts since={saved.created_at} />
      </CardContent>
    </Card>
  )
}

function SoftwareFacts({ since }: { since: string }) {
  // Rows are label, value and an optional note that becomes the tooltip. Rows without a note leave
  // title undefined, so no attribute is rendered. The label is also the React key and has to stay
  // unique.
  const facts = [
    ['软件名称:', 'Zelmora', '数据库类型: PostgreSQL'],
    ['软件版本:', '1.0.0'],
    ['启用日期:', momentText(since, 'day')],
  ]
  return (
    <section className="border-t pt-3 text-sm">
      <h3 className="mb-1.5 font-medium text-body">会计核算软件信息</h3>
      <dl className="grid gap-1 sm:grid-cols-2">
        {facts.map(([label, value, note]) => (
          <div key={label} title={note} className="flex gap-2">
            <dt className="text-muted-foreground">{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  )
}
