import type { z } from 'zod'
import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { AmountField, ChoiceField, DayField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import { birthDateIn, genderIn } from '#domain/id-number.ts'
import type { FormStart } from '#domain/inputs.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { EmployeeForm, type EmployeePatch, IdCardTypes } from '#domain/payroll/staff/inputs.ts'
import { useCreateEmployee, useUpdateEmployee } from './employees.ts'

const shortNames: Readonly<Record<string, string>> = {
  港澳居民来往内地通行证: '港澳通行证',
  台湾居民来往大陆通行证: '台湾通行证',
}
const idCardTypes = IdCardTypes.map((value) => ({ value, label: shortNames[value] ?? value }))

const employmentTypes = [
  { value: 'employee', label: '雇员（正常工资薪金）' },
  { value: 'insurance_agent', label: '保险营销员' },
  { value: 'securities_broker', label: '证券经纪人' },
  { value: 'other', label: '其他' },
]

const EmployeeFormDefaults = {
  name: '',
  id_card_type: '居民身份证',
  id_card_no: '',
  mobile_phone: '',
  department: '',
  position: '',
  employment_type: 'employee',
  leave_date: '',
  monthly_special_deduction: '0',
  is_cumulative: true,
  opening_cumulative_taxable: '0',
  opening_cumulative_tax: '0',
  remark: '',
  linked_user_email: '',
} satisfies Partial<EmployeeForm>

type FieldName = keyof typeof EmployeeFormDefaults

/** An employee as the form holds them: what isn't known is an empty field. */
const typed = (employee: Employee): FormStart<EmployeeForm> => ({
  ...EmployeeFormDefaults,
  ...Object.fromEntries(
    (Object.keys(EmployeeFormDefaults) as FieldName[]).flatMap((field) =>
      field !== 'linked_user_email' && employee[field] ? [[field, employee[field]]] : [],
    ),
  ),
  is_cumulative: employee.is_cumulative,
  hire_date: employee.hire_date,
  unlinks_user: false,
})

/** Of what the form would send, what its user has changed. */
function changesFrom<Sent extends object>(start: FormStart<EmployeeForm>, sent: Sent): Partial<Sent> {
  const before = new Map<string, unknown>(Object.entries(EmployeeForm.safeParse(start).data ?? {}))
  return Object.fromEntries(
    Object.entries(sent).filter(([field, value]) => value !== before.get(field)),
  ) as Partial<Sent>
}

const patchFrom = (start: FormStart<EmployeeForm>, sent: z.output<typeof EmployeeForm>): EmployeePatch => {
  const { unlinks_user, ...changes } = changesFrom(start, sent)
  return unlinks_user && !changes.linked_user_email ? { ...changes, linked_user_email: null } : changes
}

interface EmployeeFormDialogProps {
  /** None for somebody new. */
  employee: Employee | null
  onClose: () => void
}

export function EmployeeFormDialog({ employee, onClose }: EmployeeFormDialogProps) {
  const today = useToday()
  const creation = useCreateEmployee()
  const update = useUpdateEmployee()
  const start: FormStart<EmployeeForm> = employee
    ? typed(employee)
    : { ...EmployeeFormDefaults, hire_date: today, unlinks_user: false }
  return (
    <FormDialog
      title={employee ? '编辑员工' : '新增员工'}
      schema={EmployeeForm}
      start={start}
      isShared={employee !== null}
      action={employee ? '保存' : '创建'}
      isReady={({ name }) => name !== ''}
      save={(sent) =>
        employee
          ? update.mutateAsync({ params: { id: employee.id }, body: { ...patchFrom(start, sent), seen: employee } })
          : creation.mutateAsync({ body: sent })
      }
      onClose={onClose}
    >
      {({ control, watch }) => {
        const number = watch('id_card_no') ?? ''
        const birth = birthDateIn(number)
        return (
          <>
            <TextField control={control} name="name" label="姓名" isRequired className="col-span-full" />
            <ChoiceField control={control} name="id_card_type" label="证件类型" options={idCardTypes} />
            <TextField
              control={control}
              name="id_card_no"
              label="证件号码"
              placeholder="18位身份证号"
              hint={birth && `出生日期（自动提取）${birth}，性别（自动提取）${genderIn(number)}`}
            />
            <TextField
              control={control}
              name="mobile_phone"
              label="手机号码"
              isRequired
              placeholder="11位手机号"
              inputMode="tel"
              maxLength={20}
              hint="税务局要求必填"
            />
            <ChoiceField
              control={control}
              name="employment_type"
              label="任职受雇类型"
              options={employmentTypes}
              hint='影响个税计算方式，一般选择"雇员"'
            />
            <TextField control={control} name="department" label="部门" placeholder="如：财务部" />
            <TextField control={control} name="position" label="职位" placeholder="如：会计" />
            <DayField control={control} name="hire_date" label="入职日期" isRequired />
            <DayField
              control={control}
              name="leave_date"
              label="离职日期"
              hint={employee?.status === 'terminated' ? '清空后该员工恢复在职' : undefined}
            />
            <AmountField
              control={control}
              name="monthly_special_deduction"
              label="专项附加扣除（月）"
              hint="子女教育/房贷利息/赡养老人等合计，每月相同"
            />
            <SwitchField
              control={control}
              name="is_cumulative"
              label="累计预扣预缴"
              hint="综合所得标准方法，建议开启"
            />
            <AmountField control={control} name="opening_cumulative_taxable" label="期初累计应纳税所得" />
            <AmountField control={control} name="opening_cumulative_tax" label="期初累计已预扣个税" />
            <p className="-mt-2 col-span-full text-muted-foreground text-xs">
              如年中入职/迁入系统：填写历史累计，否则保持 0
            </p>
            <TextField control={control} name="remark" label="备注" className="col-span-full" />
            {employee && (
              <TextField
                control={control}
                name="linked_user_email"
                label="关联用户账号（邮箱）"
                type="email"
                placeholder="输入员工登录邮箱，绑定后员工可在小程序查看工资条"
                hint={`${employee.linked_user_id && !watch('linked_user_email') ? '已绑定账号。' : ''}留空不修改绑定状态；填入邮箱绑定新账号`}
                className="col-span-full"
              />
            )}
            {employee?.linked_user_id && !watch('linked_user_email') && (
              <SwitchField
                control={control}
                name="unlinks_user"
                label="解除账号绑定"
                hint="保存后，原账号不能再查看该员工的工资条"
              />
            )}
          </>
        )
      }}
    </FormDialog>
  )
}
