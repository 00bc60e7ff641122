import { z } from 'zod'
import { Amount, notNegative } from '../../bookkeeping/inputs.ts'
import { isMasked, isRounded, plainNumber, roundedNumber } from '../../id-number.ts'
import { Day, inOrder, optionalText, requiredText } from '../../inputs.ts'
import { EmploymentTypes } from '../kinds.ts'

/* What the forms check before they send it. */

/** In the words of the tax authority. */
export const IdCardTypes = [
  '居民身份证',
  '港澳居民来往内地通行证',
  '台湾居民来往大陆通行证',
  '外国护照',
  '其他',
] as const

export const EmployeeStatuses = ['active', 'terminated'] as const
export type EmployeeStatus = (typeof EmployeeStatuses)[number]

const IdNumber = optionalText('证件号码', 50)
  .transform((typed) => typed && plainNumber(typed))
  .refine((typed) => !isRounded(typed ?? ''), roundedNumber)
const DayOrNone = z
  .literal('')
  .transform(() => null)
  .or(Day)
  .nullable()

const employee = z.object({
  name: requiredText('姓名', 100),
  id_card_type: z.enum(IdCardTypes, '请选择证件类型').optional(),
  id_card_no: IdNumber.optional(),
  mobile_phone: optionalText('手机号码', 20).optional(),
  department: optionalText('部门', 50).optional(),
  position: optionalText('职位', 50).optional(),
  employment_type: z.enum(EmploymentTypes, '请选择任职受雇类型').optional(),
  hire_date: Day,
  leave_date: DayOrNone.optional(),
  nationality: z
    .string()
    .regex(/^[A-Z]{3}$/, '国籍为三位字母，例如 CHN')
    .optional(),
  is_resident: z.boolean().optional(),
  monthly_special_deduction: notNegative('专项附加扣除').optional(),
  is_cumulative: z.boolean().optional(),
  opening_cumulative_taxable: Amount.optional(),
  opening_cumulative_tax: notNegative('期初累计已预扣个税').optional(),
  status: z.enum(EmployeeStatuses).optional(),
  remark: optionalText('备注', 500).optional(),
})

/** Exports show the end of a number only, which is none to keep. */
export const maskedNumber = '证件号码含有 *，请填写完整号码'
const isWhole = ({ id_card_no }: { id_card_no?: string | null | undefined }) => !isMasked(id_card_no ?? '')
const whole = { path: ['id_card_no'], message: maskedNumber }

export const leftTooEarly = '离职日期不能早于入职日期'
const leavesLater = ({
  hire_date,
  leave_date,
}: {
  hire_date?: string | undefined
  leave_date?: string | null | undefined
}) => inOrder(hire_date, leave_date)
const later = { path: ['leave_date'], message: leftTooEarly }

export const NewEmployee = employee.refine(isWhole, whole).refine(leavesLater, later)
export type NewEmployee = z.output<typeof NewEmployee>

/** In a file a masked number still tells who is meant, so that nobody is taken on twice. */
export const ImportedEmployee = employee.refine(leavesLater, later)
export type ImportedEmployee = z.output<typeof ImportedEmployee>
export const mostImported = 5000

const LinkedEmail = z.string().trim().toLowerCase().pipe(z.email('请填写有效的邮箱')).optional()

/** What tells no more of somebody than their colleagues know. */
export const EmployeeBasics = employee.pick({
  name: true,
  department: true,
  position: true,
  hire_date: true,
  remark: true,
})

/** Only what is sent changes; without an address, no account shows the payslips any more. */
export const EmployeePatch = employee
  .partial()
  .extend({ linked_user_email: LinkedEmail.nullable() })
  .refine(isWhole, whole)
  .refine(leavesLater, later)
export type EmployeePatch = z.output<typeof EmployeePatch>

/** The form for new and known people; in a new one nobody is asked for an account. */
export const EmployeeForm = employee
  .omit({ nationality: true, is_resident: true, status: true })
  .extend({
    linked_user_email: z
      .literal('')
      .transform(() => undefined)
      .or(LinkedEmail),
    unlinks_user: z.boolean().optional(),
  })
  .refine(isWhole, whole)
  .refine(leavesLater, later)
export type EmployeeForm = z.input<typeof EmployeeForm>
