import { Button } from '#client/ui/button.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { shownNumber } from '#domain/id-number.ts'
import { formatAmount } from '#domain/money.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { EmployeeStatusBadge, MethodBadge } from './employee-badges.tsx'

interface EmployeeDetailSheetProps {
  employee: Employee
  onEdit: ((employee: Employee) => void) | undefined
  onOffboard: ((leaving: readonly Employee[]) => void) | undefined
  onClose: () => void
}

const amountOf = (amount: string | undefined) => amount && formatAmount(amount)

export const EmployeeDetailSheet = ({ employee, onEdit, onOffboard, onClose }: EmployeeDetailSheetProps) => (
  <Sheet open onOpenChange={(isOpen) => !isOpen && onClose()}>
    <SheetContent className="max-sm:w-full">
      <SheetHeader>
        <SheetTitle>员工详情</SheetTitle>
        <SheetDescription>{employee.name}</SheetDescription>
      </SheetHeader>
      <dl className="grid grid-cols-2 gap-4">
        <Fact name="姓名">{employee.name}</Fact>
        <Fact name="状态">
          <EmployeeStatusBadge status={employee.status} />
        </Fact>
        <Fact name="部门">{employee.department}</Fact>
        <Fact name="职位">{employee.position}</Fact>
        <Fact name="入职日期">{employee.hire_date}</Fact>
        {employee.leave_date && <Fact name="离职日期">{employee.leave_date}</Fact>}
        {employee.id_card_no && (
          <Fact name="身份证号" isCode>
            {shownNumber(employee.id_card_no)}
          </Fact>
        )}
        <Fact name="专项附加扣除/月">{amountOf(employee.special_deduction_in_force)}</Fact>
        <Fact name="计税方式">
          <MethodBadge isCumulative={employee.is_cumulative} labels={['累计预扣', '单月']} />
        </Fact>
        <Fact name="期初累计应纳税所得">{amountOf(employee.opening_cumulative_taxable)}</Fact>
        <Fact name="期初累计已预扣个税">{amountOf(employee.opening_cumulative_tax)}</Fact>
        {employee.remark && (
          <Fact name="备注" isWide>
            {employee.remark}
          </Fact>
        )}
      </dl>
      {onEdit && (
        <SheetFooter>
          <Button type="button" variant="outline" onClick={() => onEdit(employee)}>
            编辑
          </Button>
          {onOffboard && employee.status === 'active' && (
            <Button type="button" variant="outline" className="text-destructive" onClick={() => onOffboard([employee])}>
              办理离职
            </Button>
          )}
        </SheetFooter>
      )}
    </SheetContent>
  </Sheet>
)
