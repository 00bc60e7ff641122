import { isForThePersonAlone, type PortalField } from '../../agent/portal/portal.ts'
import { groupBy } from '../../groups.ts'
import { type Cents, toDecimal } from '../../money.ts'

/**
 * The locator on somebody's machine is told nothing but a step's id, so the id says everything:
 *
 *     01 打开 年度申报更正
 *     02 选择 年度申报更正 所属期止 2025-12-31
 *     03 打开 A100000
 *     04 填写 A100000 实际应纳所得税额 6000.00
 *     05 保存 A100000
 *     06 查看 季度预缴申报 更正入口
 *
 * Blanks part its words, and names are written without any.
 */
export type PortalAct = '打开' | '选择' | '填写' | '保存' | '查看'

export interface PortalStep extends Partial<PortalField> {
  act: PortalAct
  form: string
  value?: string
}

const word = (name: string): string => name.replace(/\s+/g, '')

export const portalStepKind = ({ act, form, field, value }: PortalStep): string =>
  [act, form, field, value].flatMap((part) => (part ? word(part) : [])).join(' ')

export const portalStepId = (position: number, step: PortalStep): string =>
  `${String(position).padStart(2, '0')} ${portalStepKind(step)}`

/** Undefined for what is no step of a correction. */
export function readPortalStepId(id: string): PortalStep | undefined {
  const [, act, form, field, value] = /^\d+ (打开|选择|填写|保存|查看) (\S+)(?: (\S+))?(?: (\S+))?$/.exec(id) ?? []
  return act && form ? { act: act as PortalAct, form, ...(field && { field }), ...(value && { value }) } : undefined
}

/** What the page of the portal shows of one save is read back in one go, and no more than this. */
const mostFieldsOfASave = 50

export interface FieldToFill extends PortalField {
  proposed: Cents
}

/** Fields named like 预付款项 can't be told from the words that stop a step: people fill them themselves. */
export const isFilledByHand = ({ form, field }: PortalField): boolean => isForThePersonAlone(`${form} ${field}`)

export interface PlannedStep extends PortalStep {
  /** What the portal must show written back before the step is done. */
  fields: PortalField[]
}

const annualCorrection = '年度申报更正'

/** The year first, then form by form: opened, filled in and saved. */
export function portalStepsFor(year: number, mappings: readonly FieldToFill[]): PlannedStep[] {
  const byForm = groupBy(
    mappings.filter((field) => !isFilledByHand(field)),
    ({ form }) => form,
  )
  return [
    { act: '打开', form: annualCorrection, fields: [] },
    { act: '选择', form: annualCorrection, field: '所属期止', value: `${year}-12-31`, fields: [] },
    ...[...byForm].flatMap(([form, fields]) => savesOf(fields).flatMap((saved) => stepsOfSave(form, saved))),
  ]
}

const savesOf = (fields: readonly FieldToFill[]): FieldToFill[][] =>
  Array.from({ length: Math.ceil(fields.length / mostFieldsOfASave) }, (_, part) =>
    fields.slice(part * mostFieldsOfASave, (part + 1) * mostFieldsOfASave),
  )

const stepsOfSave = (form: string, fields: readonly FieldToFill[]): PlannedStep[] => [
  { act: '打开', form, fields: [] },
  ...fields.map(({ field, proposed }) => ({
    act: '填写' as const,
    form,
    field,
    value: toDecimal(proposed),
    fields: [],
  })),
  { act: '保存', form, fields: fields.map(({ field }) => ({ form, field })) },
]

/** Which pages lead to the forms: whoever signs in anew needs them again. */
export const isWayIn = ({ form }: PortalStep): boolean => form === annualCorrection

/** After the acceptance: whether the portal lets the year's quarterly returns be corrected as well. */
const QuarterlyCorrection = { form: '季度预缴申报', field: '更正入口' } as const satisfies PortalField
export const QuarterlyCorrectionStatuses = { 可用: true, 不可用: false } as const
export const quarterlyStep: PlannedStep = { act: '查看', ...QuarterlyCorrection, fields: [QuarterlyCorrection] }
