/*
 * Writes the whole staff into a workbook of one sheet. Each employee goes through toEmployee,
 * which hides what the caller may not see, then through filled, which names the cells it can fill
 * by their heading. The list of headings then sets the order of the cells, and a heading without a
 * value becomes an empty cell.
 */
import { asc } from 'drizzle-orm'
import { birthDateIn, genderIn } from '#domain/id-number.ts'
import type { EmploymentType } from '#domain/payroll/kinds.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import type { Db } from '../../core/database/database.ts'
import { tableWorkbook } from '../../core/http/workbooks.ts'
import { employees } from '../tables.ts'
import { toEmployee } from './staff.ts'

/** The tax authority's program takes these headings and no others, in this order. */
const headings = [
  '工号',
  '*姓名',
  '*证件类型',
  '*证件号码',
  '*国籍(地区)',
  '*性别',
  '*出生日期',
  '是否高级专家',
  '*任职受雇从业类型',
  '其他情况说明',
  '入职年度就业情形',
  '手机号码',
  '任职受雇从业日期',
  '离职日期',
  '是否离职后补发工资',
  '实际补发工资的月份',
  '是否残疾',
  '是否烈属',
  '是否孤老',
  '残疾证件类型',
  '残疾证号',
  '烈属证号',
  '是否扣除减除费用',
  '个人投资额',
  '个人投资比例(%)',
  '备注',
  '中文名',
  '涉税事由',
  '出生国家(地区)',
  '首次入境时间',
  '预计离境时间',
  '其他证件类型',
  '其他证件号码',
  '户籍所在地（省）',
  '户籍所在地（市）',
  '户籍所在地（区县）',
  '户籍所在地（详细地址）',
  '经常居住地（省）',
  '经常居住地（市）',
  '经常居住地（区县）',
  '经常居住地（详细地址）',
  '联系地址（省）',
  '联系地址（市）',
  '联系地址（区县）',
  '联系地址（详细地址）',
  '电子邮箱',
  '学历',
  '开户银行',
  '银行账号',
  '开户行省份',
  '职务',
] as const

/**
 * Typed over EmploymentType, so a new type doesn't compile until it has a word here.
 */
const engagements: Readonly<Record<EmploymentType, string>> = {
  employee: '雇员',
  insurance_agent: '保险营销员',
  securities_broker: '证券经纪人',
  other: '其他',
}

/** Nobody is asked for it, and a foreign passport shows that what was taken for granted is wrong. */
const nationalityOf = ({ nationality, id_card_type: type }: Employee): string | null => {
  // Any other nationality goes out as it is stored.
  if (nationality !== 'CHN') return nationality
  return type === '外国护照' ? null : '中国'
}

/**
 * The keys are checked against the headings, so a misspelt one fails to compile instead of leaving
 * its column empty.
 */
const filled = (employee: Employee): Partial<Record<(typeof headings)[number], string | null | undefined>> => {
  // Sex and day of birth are read from this number, so for callers who get it masked those two
  // cells stay empty as well.
  const number = employee.id_card_no ?? ''
  return {
    '*姓名': employee.name,
    '*证件类型': employee.id_card_type === '其他' ? '其他个人证件' : employee.id_card_type,
    '*证件号码': number,
    '*国籍(地区)': nationalityOf(employee),
    '*性别': genderIn(number),
    '*出生日期': birthDateIn(number),
    '*任职受雇从业类型': engagements[employee.employment_type],
    手机号码: employee.mobile_phone,
    任职受雇从业日期: employee.hire_date,
    离职日期: employee.leave_date,
    备注: employee.remark,
    职务: employee.position,
  }
}

export async function personnelWorkbook(db: Db, seesPay: boolean): Promise<Uint8Array<ArrayBuffer>> {
  const staff = await db.select().from(employees).orderBy(asc(employees.id))
  // Headings of more than 8 characters get the wider column: '*任职受雇从业类型' has 9 and gets 24, '*姓名'
  // has 3 and gets 18.
  return tableWorkbook([
    {
      sheet: '人员信息',
      columns: headings.map((title) => ({ title, width: title.length > 8 ? 24 : 18 })),
      rows: staff.map((row) => {
        const cells = filled(toEmployee(row, seesPay))
        return headings.map((heading) => cells[heading] ?? null)
      }),
    },
  ])
}
