/*
 * Draws one tax deduction of an employee as a card with its policy note, status, amount, days and
 * subject. The type selects the icon, the texts and what subjectOf returns, and the status decides
 * where the end date comes from. inYuan writes the amount and is exported for use elsewhere; it
 * cuts '.00' from the formatted figure, so 1500.00 loses its cents while 1500.50 keeps them.
 */
import type { Icon } from '@phosphor-icons/react'
import { BabyIcon } from '@phosphor-icons/react/Baby'
import { BackpackIcon } from '@phosphor-icons/react/Backpack'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { FirstAidIcon } from '@phosphor-icons/react/FirstAid'
import { HandHeartIcon } from '@phosphor-icons/react/HandHeart'
import { HouseIcon } from '@phosphor-icons/react/House'
import { KeyIcon } from '@phosphor-icons/react/Key'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { FactLine } from '#client/ui/fact.tsx'
import { type Cents, formatFigure } from '#domain/money.ts'
import type { EmployeeTaxDeduction } from '#domain/payroll/deductions/api.ts'
import { DeductionPolicyNotes, lastDayOf } from '#domain/payroll/deductions/rules.ts'
import { type DeductionType, EmployeeTaxDeductionTypeLabels } from '#domain/payroll/deductions/types.ts'
import { DeductionStatusBadge } from './deduction-status.tsx'

/**
 * Complete by its type: a new deduction type doesn't compile until it has an icon here.
 */
const icons: Readonly<Record<DeductionType, Icon>> = {
  infant_care: BabyIcon,
  children_education: BackpackIcon,
  continuing_education: BookOpenIcon,
  serious_illness: FirstAidIcon,
  housing_loan: HouseIcon,
  housing_rent: KeyIcon,
  elderly_support: HandHeartIcon,
}

/** Without cents where there are none, as the law names these amounts. */
export const inYuan = (amount: Cents | string): string => formatFigure(amount).replace('.00', '')

/** Whom or what it is for, by the name that its type has for it. */
function subjectOf({ deduction_type: type, details }: EmployeeTaxDeduction): [name: string, value?: string] {
  // The name may be missing from the details; the card then leaves out the whole line, label
  // included.
  if (type === 'children_education') return ['子女', details.child_name]
  if (type === 'housing_rent') return ['城市', details.city]
  // Every type but the two above ends here. Only elderly_support can bring a value, so the label
  // 被赡养人 never shows for a housing loan, for instance.
  return ['被赡养人', type === 'elderly_support' ? details.parent_name : undefined]
}

interface DeductionCardProps {
  deduction: EmployeeTaxDeduction
  /**
   * Without this and onCancel the card is for reading only and has no row of buttons.
   */
  onEdit?: () => void
  onCancel?: () => void
}

export function DeductionCard({ deduction, onEdit, onCancel }: DeductionCardProps) {
  const { deduction_type: type, monthly_amount, start_date, status } = deduction
  const TypeIcon = icons[type]
  // A cancelled deduction shows the end date stored with it, any other the day that lastDayOf
  // works out. Without a day the line is left out.
  const end = status === 'cancelled' ? deduction.end_date : lastDayOf(deduction)
  const [name, subject] = subjectOf(deduction)
  // For serious_illness the amount gives way to 仅年度汇算, because that type counts only in the yearly
  // settlement and a figure per month would mislead.
  return (
    <Card className="flex flex-col gap-3 p-card">
      <div className="flex items-start gap-3">
        <TypeIcon aria-hidden weight="duotone" className="mt-0.5 size-5 shrink-0 text-primary" />
        <div className="min-w-0 flex-1">
          <h4 className="font-semibold">{EmployeeTaxDeductionTypeLabels[type]}</h4>
          <p className="text-muted-foreground text-xs">{DeductionPolicyNotes[type]}</p>
        </div>
        <DeductionStatusBadge status={status} />
      </div>
      <dl className="grid gap-1 text-sm">
        <FactLine name="月扣除额">
          {type === 'serious_illness' ? '仅年度汇算' : `${inYuan(monthly_amount)} 元/月`}
        </FactLine>
        <FactLine name="起始日期">{start_date}</FactLine>
        {end && <FactLine name="结束日期">{end}</FactLine>}
        {subject && <FactLine name={name}>{subject}</FactLine>}
      </dl>
      {(onEdit || onCancel) && (
        <div className="mt-auto flex justify-end gap-2">
          <Button type="button" size="sm" variant="outline" onClick={onEdit}>
            编辑
          </Button>
          <Button type="button" size="sm" variant="outline" onClick={onCancel}>
            取消
          </Button>
        </div>
      )}
    </Card>
  )
}
