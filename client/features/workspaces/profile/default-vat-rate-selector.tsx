import { useId } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Label } from '#client/ui/label.tsx'
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '#client/ui/select.tsx'
import type { TaxPolicy } from '#domain/tax/api.ts'
import { vatRatesIn } from '#domain/tax/vat-terms.ts'
import {
  effectiveVatRate,
  staticTaxPolicyHints,
  type TaxPolicyHint,
  type VatRateOption,
} from '#domain/workspaces/vat.ts'
import { useVatPolicies } from '../fields/vat-rates.ts'

interface DefaultVatRateSelectorProps {
  /** As a fraction; empty when never chosen. */
  value: number | null | undefined
  taxpayerType: string
  onChange: (rate: number) => void
  disabled?: boolean
  showPolicyInfo?: boolean
}

export function DefaultVatRateSelector({
  value,
  taxpayerType,
  onChange,
  disabled = false,
  showPolicyInfo = true,
}: DefaultVatRateSelectorProps) {
  const id = useId()
  const policies = useVatPolicies(taxpayerType)
  const options = vatRatesIn(policies, taxpayerType)
  const shown = String(effectiveVatRate({ default_vat_rate: value ?? null }, options))
  const isChosen = typeof value === 'number' && String(value) === shown
  const selected = options.find((option) => option.value === shown)
  return (
    <div className="grid content-start gap-1.5 sm:col-span-2">
      <div className="flex min-h-5 items-center gap-2">
        <Label htmlFor={id}>默认增值税税率</Label>
        {selected?.isPreferential && <ToneBadge tone="success">优惠税率</ToneBadge>}
      </div>
      {/* A default that was never chosen stands there as a placeholder, so that it can be chosen and stored too. */}
      <Select
        value={isChosen ? shown : ''}
        disabled={disabled}
        onValueChange={(rate) => rate && onChange(Number(rate))}
      >
        <SelectTrigger id={id} className="sm:max-w-sm data-placeholder:text-foreground">
          <SelectValue placeholder={selected && `${selected.label} ${selected.description}`} />
        </SelectTrigger>
        <SelectContent>
          <RateGroup label="推荐税率" options={options.filter(({ isRecommended }) => isRecommended)} />
          <RateGroup label="其他可选税率" options={options.filter(({ isRecommended }) => !isRecommended)} />
        </SelectContent>
      </Select>
      <p className="text-muted-foreground text-xs">此税率将作为 AI 记账功能的默认增值税税率</p>
      {selected?.isPreferential && selected.validUntil && (
        <p className="rounded-card bg-warning/10 px-3 py-2 text-sm">优惠政策有效期至 {selected.validUntil}</p>
      )}
      {showPolicyInfo && <PolicyHints policies={policies} taxpayerType={taxpayerType} />}
    </div>
  )
}

const RateGroup = ({ label, options }: { label: string; options: readonly VatRateOption[] }) =>
  options.length > 0 && (
    <SelectGroup>
      <SelectLabel>{label}</SelectLabel>
      {options.map((option) => (
        <SelectItem key={option.value} value={option.value}>
          <span className="font-medium tabular-nums">{option.label}</span>{' '}
          {option.isPreferential && <span className="text-success">优惠 </span>}
          <span className="text-muted-foreground">{option.description}</span>
        </SelectItem>
      ))}
    </SelectGroup>
  )

const titles: Readonly<Record<string, string>> = {
  small_scale: '小规模纳税人税收优惠',
  individual: '个体工商户税收优惠',
}

const hintFrom = (policies: readonly TaxPolicy[], taxpayerType: string): TaxPolicyHint => ({
  title: titles[taxpayerType] ?? '一般纳税人计税方法',
  items: policies
    .flatMap(({ metadata, description, rate_name }) => metadata?.items ?? [description || rate_name])
    .filter(Boolean),
  reference: policies[0]?.policy_reference ?? '',
})

function PolicyHints({ policies, taxpayerType }: { policies: readonly TaxPolicy[]; taxpayerType: string }) {
  const hint = policies.length > 0 ? hintFrom(policies, taxpayerType) : staticTaxPolicyHints[taxpayerType]
  if (!hint) return null
  return (
    <aside className="grid gap-1 rounded-card border bg-muted/30 p-3 text-sm">
      <p className="font-medium">{hint.title}</p>
      <ul className="list-disc pl-5 text-muted-foreground">
        {hint.items.map((item) => (
          <li key={item}>{item}</li>
        ))}
      </ul>
      <p className="text-muted-foreground text-xs">政策依据: {hint.reference}</p>
    </aside>
  )
}
