import { useId, useRef, useState } from 'react'
import { refresh } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { OptionalChoice } from '#client/ui/choice.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { formatPercent } from '#domain/money.ts'
import {
  type TaxZoneClaim,
  type TaxZoneFactKey,
  TaxZoneFactKeys,
  TaxZoneFactLabels,
  taxZoneEvaluationLabel,
  taxZonesApi,
} from '#domain/tax/api.ts'

const family = 'tax-zones'

/** The one zone whose qualification can be recorded here. */
const verifiableZone = 'CN-GD-SZ-QH'

interface SpecialTaxZonePanelProps {
  workspaceId: string
  registeredAddress: string | null
  isEditing: boolean
}

export function SpecialTaxZonePanel({ workspaceId, registeredAddress, isEditing }: SpecialTaxZonePanelProps) {
  const { data, isPending, isError, refetch } = useRead(family, taxZonesApi.list, {
    params: { workspace_id: workspaceId },
  })
  if (isPending) return <p className="text-muted-foreground text-sm">正在识别特殊功能区资格…</p>
  if (isError) {
    return <ErrorState variant="inline" title="无法加载特殊功能区资格" onRetry={() => void refetch()} />
  }
  const [claim] = data.claims
  if (!claim) {
    return <p className="text-muted-foreground text-sm">当前所在地未识别到需要单独核验的特殊功能区。</p>
  }
  const isOpen = isEditing && claim.zone_code === verifiableZone && claim.evaluation.status !== 'eligible'
  return (
    <div className="grid gap-2 border-t pt-3 text-sm">
      <ZoneSummary {...claim} />
      {isOpen && (
        <ZoneForm key={claim.zone_code} workspaceId={workspaceId} registeredAddress={registeredAddress} claim={claim} />
      )}
    </div>
  )
}

const labels: Readonly<Record<string, string>> = TaxZoneFactLabels

function ZoneSummary({ zone_name, evaluation, authority }: TaxZoneClaim) {
  const { status, rate, missing_fields: missing } = evaluation
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <h5 className="font-medium text-body">{zone_name}</h5>
        <ToneBadge tone={status === 'eligible' ? 'primary' : 'neutral'}>
          {taxZoneEvaluationLabel(status)}
          {rate !== null && ` · ${formatPercent(rate)}`}
        </ToneBadge>
      </div>
      <p className="text-muted-foreground">系统只会在边界和资格事实均核验后应用优惠税率。</p>
      {missing.length > 0 && <p>待补充：{missing.map((name) => labels[name] ?? name).join('、')}</p>}
      <a
        href={authority.url}
        target="_blank"
        rel="noopener noreferrer"
        className="focus-ring justify-self-start rounded-skeleton text-primary underline-offset-4 hover:underline"
      >
        {authority.title}（{authority.reference}）
      </a>
    </>
  )
}

interface ZoneFormProps {
  workspaceId: string
  registeredAddress: string | null
  claim: TaxZoneClaim
}

const answers = [
  { value: 'true', label: '是' },
  { value: 'false', label: '否' },
] as const

const share: TaxZoneFactKey = 'main_business_revenue_ratio'

function ZoneForm({ workspaceId, registeredAddress, claim }: ZoneFormProps) {
  const id = useId()
  const [note, setNote] = useState('')
  const [typed, setTyped] = useState<Readonly<Record<string, string>>>({})
  const stored = Object.fromEntries(claim.facts.map(({ fact_key, value }) => [fact_key, String(value)]))
  // What was typed stands, also when only some of the facts could be saved.
  const facts: Readonly<Record<string, string | undefined>> = { ...stored, ...typed }
  const params = { workspace_id: workspaceId, zone_code: claim.zone_code }
  const boundary = useWrite(taxZonesApi.confirm, {
    action: '确认功能区边界',
    done: '功能区边界已确认',
    refreshes: [family],
  })
  const verification = useWork(
    async () => {
      try {
        for (const fact_key of TaxZoneFactKeys) {
          const text = facts[fact_key] ?? ''
          const value = fact_key === share ? Number(text) : text === 'true'
          await call(taxZonesApi.verifyFact, { params: { ...params, fact_key }, body: { value, evidence: { note } } })
        }
      } finally {
        // Some of the facts may have been saved before it failed.
        void refresh([family])
      }
    },
    { action: '保存资格材料', done: '功能区税收资格已核验' },
  )
  const isSaving = boundary.isPending || verification.isPending

  const [noteFault, setNoteFault] = useState('')
  const noteField = useRef<HTMLInputElement>(null)
  const complainOfNote = (fault: string) => {
    setNoteFault(fault)
    noteField.current?.focus()
  }
  const confirm = () => {
    if (!note.trim()) return complainOfNote('请填写注册地址、租赁合同或边界证明说明')
    boundary.mutate({
      params,
      body: { evidence: { note: note.trim(), registered_address: registeredAddress } },
    })
  }
  const verify = () => {
    if (!note.trim()) return complainOfNote('请填写资格材料说明')
    if (TaxZoneFactKeys.some((key) => !facts[key])) return toast('请完整填写四项资格事实', { variant: 'error' })
    verification.mutate()
  }
  return (
    <div className="grid gap-3">
      <Field label="资格材料说明" error={note.trim() ? '' : noteFault}>
        <Input
          ref={noteField}
          placeholder="例如：营业执照地址、租赁合同编号、产业目录条目"
          value={note}
          onChange={({ target }) => setNote(target.value)}
        />
      </Field>
      {claim.status !== 'confirmed' ? (
        <Button type="button" variant="outline" className="justify-self-start" disabled={isSaving} onClick={confirm}>
          确认企业位于该功能区
        </Button>
      ) : (
        <>
          <div className="grid gap-3 sm:grid-cols-2">
            {TaxZoneFactKeys.map((key) => (
              <Field key={key} label={TaxZoneFactLabels[key]} htmlFor={id + key}>
                {key === share ? (
                  <Input
                    id={id + key}
                    type="number"
                    min={0}
                    max={100}
                    value={facts[key] ?? ''}
                    onChange={({ target }) => setTyped({ ...typed, [key]: target.value })}
                  />
                ) : (
                  <OptionalChoice
                    id={id + key}
                    value={facts[key]}
                    options={answers}
                    onChange={(answer) => setTyped({ ...typed, [key]: answer ?? '' })}
                  />
                )}
              </Field>
            ))}
          </div>
          <Button type="button" variant="outline" className="justify-self-start" disabled={isSaving} onClick={verify}>
            保存并核验资格
          </Button>
        </>
      )}
    </div>
  )
}
