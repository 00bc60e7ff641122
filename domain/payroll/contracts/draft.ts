/*
 * Turns what the form sends into a typed draft for the check. Each field is optional or has a
 * default, so a half-filled form still parses; only malformed values, such as overlong text or an
 * unreadable amount, fail here.
 */
import { z } from 'zod'
import { plainNumber } from '../../id-number.ts'
import { parseAmount } from '../../money.ts'
import { keysOf } from '../../options.ts'
import { oneLine } from '../../text.ts'
import { LaborContractTypeLabels } from './types.ts'

/* What the wizard for labour contracts sends. What the law wants of it is said by the check, all at once. */

const text = (longest = 200) => z.string().max(longest, `每项内容最多${longest}个字符`).default('').transform(oneLine)
/**
 * Takes 8000 and "2000" alike. The default applies before the coercion, which would otherwise turn
 * a missing field into the text "undefined". Blanks pass the refinement as an amount not given.
 */
const amount = (what: string) =>
  z.coerce
    .string()
    .default('')
    .refine((typed) => !typed.trim() || parseAmount(typed) !== undefined, `${what}应为金额，最多两位小数`)
    .transform((typed) => parseAmount(typed))
/**
 * Only a missing field gets the usual value. An empty string is coerced to 0, so a cleared pay day
 * is refused by the check instead of becoming 15.
 */
const count = (what: string, usual = 0) => z.coerce.number(`${what}应为数字`).default(usual)

export const LaborContractDraft = z.object({
  /** The same wizard makes one contract, however often it is composed anew. */
  draft_id: z.uuid().optional(),
  contract_type: z.enum(keysOf(LaborContractTypeLabels), '请选择合同类型').default('fixed_term'),
  employer_name: text(),
  employer_credit_code: text(50),
  employer_legal_rep: text(100),
  employer_address: text(500),
  employee_name: text(100),
  employee_id_card: text(50).transform(plainNumber),
  employee_address: text(500),
  start_date: text(20),
  end_date: text(20),
  position: text(100),
  work_location: text(),
  province: text(50),
  city: text(50),
  base_salary: amount('基本工资'),
  performance_salary: amount('绩效工资'),
  salary_day: count('发薪日', 15),
  probation_months: count('试用期'),
  probation_salary: amount('试用期工资'),
  has_confidentiality: z.boolean().default(false),
  has_non_compete: z.boolean().default(false),
  non_compete_months: count('竞业限制期限'),
  non_compete_compensation: amount('每月补偿金'),
  has_training_bond: z.boolean().default(false),
  training_amount: amount('培训金额'),
  service_years: count('服务期'),
})
export type LaborContractDraft = z.output<typeof LaborContractDraft>
