/*
 * Checks the employee list in both directions: employeeRows turns employees into rows of text, and
 * employeesIn reads such rows, or those of other programs, back into checked entries. The first
 * case chains the two, the later ones feed hand-written tables to the reader alone. Refusals are
 * compared as whole lists, so both their wording and their order count.
 */
import { expect, it } from 'vitest'
import { faultsOf, tableOf } from '../../table-files/testing.ts'
import type { Employee } from './api.ts'
import { EmployeeCsvHeaders, employeeRows, employeesIn } from './file.ts'

const headings = Object.values(EmployeeCsvHeaders)

const zhang: Employee = {
  id: '1',
  name: '张三',
  id_card_type: '居民身份证',
  id_card_no: '11010519491231002X',
  department: '财务部',
  position: null,
  employment_type: 'employee',
  hire_date: '2026-03-01',
  leave_date: null,
  nationality: 'CHN',
  is_resident: true,
  is_cumulative: false,
  status: 'active',
  remark: null,
  linked_user_id: null,
  monthly_special_deduction: '1500.00',
  opening_cumulative_taxable: '-30000.00',
  opening_cumulative_tax: '0.00',
}

// The way back is not exact: the number stays masked, and amounts lose their decimals in the file
// but regain them on reading, as -30000.00 becomes -30000 and then -30000.00 again.
it('writes a list that its own import reads', () => {
  const rows = employeeRows([zhang])
  expect(rows[1]).toEqual([
    '张三',
    '**************002X',
    '财务部',
    '',
    '2026-03-01',
    '',
    '1500',
    'false',
    '-30000',
    '0',
    'active',
    '',
  ])
  expect(employeesIn(tableOf(rows))).toMatchObject([
    {
      line: 2,
      row: {
        name: '张三',
        id_card_no: '**************002X',
        position: null,
        leave_date: null,
        opening_cumulative_taxable: '-30000.00',
        is_cumulative: false,
      },
    },
  ])
})

// A title above the heading is passed over.
it('takes days and amounts as spreadsheets write them, and skips rows without a name', () => {
  const read = employeesIn(
    tableOf([
      ['某公司员工名册'],
      ['姓名', '入职日期', '专项附加扣除/月', '状态', '累计预扣'],
      [' 李四 ', '2026/1/5', '1,234.50', 'Terminated', 'no'],
      ['', '2026/1/5', '', '', ''],
    ]),
  )
  expect(read).toHaveLength(1)
  // Only an exact "false" turns cumulative withholding off, so "no" leaves it on; the status is
  // compared with its case, so "Terminated" counts as active.
  expect(read[0]?.row).toMatchObject({
    name: '李四',
    hire_date: '2026-01-05',
    monthly_special_deduction: '1234.50',
    status: 'active',
    is_cumulative: true,
  })
})

// Columns such as 工号 and 性别 are on the list of unneeded ones and don't stop the import.
it('knows the usual names of columns, and the phone', () => {
  const [read] = employeesIn(
    tableOf([
      ['工号', '员工姓名', '性别', '身份证号码', '手机号', '所属部门', '岗位', '入职时间', '员工状态'],
      ['7', '李四', '女', '11010519491231002X', '13800138000', '财务部', '会计', '2026/1/5', '离职'],
    ]),
  )
  expect(read?.row).toMatchObject({
    name: '李四',
    id_card_no: '11010519491231002X',
    mobile_phone: '13800138000',
    department: '财务部',
    position: '会计',
    hire_date: '2026-01-05',
    status: 'terminated',
  })
})

// A row can have several faults, as 王五 does, and a bad row doesn't hide those below it.
it.each<[string, string[][], string[]]>([
  ['nothing below its heading', [headings], ['文件至少需要表头和一行数据']],
  ['no such heading', [['姓名'], ['张三']], ['没有找到表头，第一行需要有“姓名”、“入职日期”']],
  [
    'wrong cells, all of them at once',
    [
      ['姓名', '入职日期', '离职日期', '专项附加扣除/月'],
      ['张三', '', '', ''],
      ['李四', '2026-02-01', '2026-01-31', ''],
      ['王五', '去年', '', '一千'],
    ],
    [
      '第 2 行“入职日期”：请选择日期',
      '第 3 行“离职日期”：离职日期不能早于入职日期',
      '第 4 行“入职日期”：请选择有效的日期',
      '第 4 行“专项附加扣除/月”：金额格式不正确，最多两位小数',
    ],
  ],
])('refuses a file with %s', (_, lines, faults) => expect(faultsOf(() => employeesIn(tableOf(lines)))).toEqual(faults))
