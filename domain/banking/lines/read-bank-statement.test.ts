/*
 * Runs `readBankStatement` and `readBankStatements` over small bank exports written as text with a
 * bar between cells. `rowsOf` turns such a text into numbered rows, `read` hands them to the
 * reader together with `owner` and flattens the result into strings, and most cases compare the
 * whole list, so that a row too many fails as surely as a missing one. Blank rows are dropped only
 * after numbering, so row numbers in the expected messages count from the first line of the
 * trimmed text, headings and titles included.
 */
import { Converter } from 'opencc-js/cn2t'
import { expect, it } from 'vitest'
import type { JurisdictionCode } from '../../jurisdictions/index.ts'
import { toDecimal } from '../../money.ts'
import { inSimplified } from '../../table-files/simplified.ts'
import { bankStatementColumns } from './bank-statement-columns.ts'
import { bankStatementTemplate } from './bank-statement-template.ts'
import { type BankStatementOwner, readBankStatement } from './read-bank-statement.ts'
import { readBankStatements } from './read-bank-statements.ts'

/**
 * The two account numbers decide what counts as another account's: a text that holds the second
 * and not the first is turned away, while 1202 or 7788 is neither and passes. `today` is fixed so
 * that results don't change with the clock: days up to 2026-02-08, a week later, are taken, and
 * 2027-01-03 is refused as not yet come.
 */
const owner: BankStatementOwner = {
  number: '6222000033334444',
  currency: 'CNY',
  otherNumbers: ['6222000011112222'],
  jurisdiction: 'CN',
  today: '2026-02-01',
}

/** As people see them: one row a line, with a bar between cells. */
const rowsOf = (file: string) =>
  file
    .trim()
    .split('\n')
    .map((text, index) => ({ line: index + 1, cells: text.split('|').map((cell) => cell.trim()) }))
    .filter(({ cells }) => cells.some(Boolean))

/**
 * Lists payments first, then problems, then rows of other accounts, whatever their order in the
 * file. So among the rows that can't be read in full, the message for row 9 stands before that for
 * row 8, which belongs to another account.
 */
function read(file: string, jurisdiction: JurisdictionCode = 'CN') {
  const rows = rowsOf(file)
  // The mainland has no home order for days, so by default 05/01/2026 stays unread unless another
  // day of the file shows which number is the month.
  const statement = readBankStatement(rows, { ...owner, jurisdiction })
  // Undefined passes through, so a case can tell a file without a table of payments from one whose
  // table gave nothing, which becomes an empty list.
  return (
    statement && [
      ...statement.lines.map(({ day, type, amount, description, counterparty, reference }) =>
        [day, `${type === 'debit' ? '-' : '+'}${toDecimal(amount)}`, description, counterparty, reference].join(' | '),
      ),
      ...statement.problems,
      ...statement.elsewhere,
    ]
  )
}

it('reads names of columns and directions in traditional characters, and leaves those of people alone', () => {
  // The opening balance has to vanish because it has no amount and a cell that ends in 结余 once
  // simplified; the sum has to vanish too, or its missing day would be a problem. Read day first,
  // 05/01 and 06/01 lie one day apart, and month first 31 days, so the home order of Hong Kong
  // holds.
  const file = `戶口號碼：012-345-6
    交易日期|交易說明|存入款項|提取款項|結餘|對方戶名
    05/01/2026|承上結餘|||1,000.00|
    05/01/2026|轉賬|300.00||1,300.00|德發貿易有限公司
    06/01/2026|手續費||20.00|1,280.00|
    總計||300.00|20.00||`
  expect(read(file, 'HK')).toEqual([
    '2026-01-05 | +300.00 | 轉賬 | 德發貿易有限公司 | ',
    '2026-01-06 | -20.00 | 手續費 |  | ',
  ])
  // 貸 is found among the words for income only once it is simplified to 贷. The amount has neither
  // a sign nor a balance beside it, so the mark alone gives the direction.
  expect(read('交易時間|借貸標誌|交易金額\n2026-01-05|貸|8.00')).toEqual(['2026-01-05 | +8.00 |  |  | '])
})

it.each(['hk', 'tw'] as const)('knows each name of a column as people in %s write it', (place) => {
  const written = Converter({ from: 'cn', to: place })
  const names = Object.values(bankStatementColumns).flat()
  // Both sides go through `inSimplified`, so a name passes if the way there and back ends where
  // the name itself does. Names that fail stay in the list and show up in the message; a new
  // column name is covered without a change here.
  expect(names.filter((name) => inSimplified(written(name)) !== inSimplified(name))).toEqual([])
})

// Each case is a label, a file and the expected list. Some results turn on one detail: in the
// American file 13 stands in second place and is above 12, so 01/05/2026 is also read month first,
// as 2026-01-05. The day 46025 is a spreadsheet's serial number for 2026-01-03. In the CMB file
// -700.00 in the debit column comes out as income of 700.00. The reference 12345678901234500000 is
// dropped, being fifteen digits followed by zeros only, while 12345678901234567890 is kept.
it.each<[string, string, string[]]>([
  [
    'our own template',
    bankStatementTemplate.replaceAll(',', '|'),
    [
      '2026-01-03 | -3200.00 | 云主机服务费 | 某某网络科技有限公司 | BANK20260103001',
      '2026-01-02 | +45000.00 | 销售回款 | 某某客户 | BANK20260102002',
      '2026-01-01 | -150.00 | 银行手续费 | 示例银行 | BANK20260101003',
    ],
  ],
  [
    'ICBC: a section above, times with dots, numbers of cheques that are all zero',
    `[HISTORYDETAIL]
     凭证号|本方账号|对方账号|交易时间|借/贷|借方发生额|贷方发生额|对方行号|摘要|用途|对方单位名称|余额
     00000000|1202|6222|2026-01-03-10.52.37.365453|借|1,234.50||102|转账|货款|甲公司|8,765.50
     31200457|1202||2026-01-04-09.00.00.000000|贷||0.30||利息|||8,765.80`,
    ['2026-01-03 | -1234.50 | 转账 货款 | 甲公司 | ', '2026-01-04 | +0.30 | 利息 |  | 31200457'],
  ],
  [
    'CCB: units in the heading, a zero in the other column, the booking day before the day of payment',
    `账号|账户名称|交易时间|借方发生额/元(支取)|贷方发生额/元(收入)|余额|币种|对方户名|对方账号|记账日期|摘要|备注|账户明细编号-交易流水号
     4400|本公司|20260131 23:59:01|0.00|500.00|1,500.00|人民币元|乙公司|123|20260201|电子汇入|货款|9-7700001`,
    ['2026-02-01 | +500.00 | 电子汇入 货款 | 乙公司 | 9-7700001'],
  ],
  [
    'ABC: one column with signs, and sums below',
    `账户明细查询
     账号：1030||起止日期：20260101-20260131
     交易日期|交易时间|交易金额|本次余额|对方户名|交易用途
     2026-01-05|120000|+2,000.00|3,000.00|丙公司|定金
     2026-01-06|120000|-50.00|2,950.00|-|手续费
     合计||1,950.00|||
     总收入笔数：|1|总收入金额：|2,000.00||`,
    ['2026-01-05 | +2000.00 | 定金 | 丙公司 | ', '2026-01-06 | -50.00 | 手续费 |  | '],
  ],
  [
    'BOC: names with a translation, money out below zero, payer and payee in columns of their own',
    `查询账号[ Inquirer account number ]|7788
     交易类型[ Transaction Type ]|付款人名称[ Payer's Name ]|收款人名称[ Payee's Name ]|交易日期[ Transaction Date ]|交易货币[ Trade Currency ]|交易金额[ Trade Amount ]|交易后余额[ After-transaction balance ]|交易流水号[ Transaction reference number ]|摘要[ Reference ]|用途[ Purpose ]
     来账|丁公司|本公司|20260107|CNY|800.00|1,800.00|T1|货款|货款
     往账|本公司|戊公司|20260108|CNY|-300.00|1,500.00|T2||房租
     往账|本公司|戊公司|20260108|USD|-300.00|90.00|T3||房租`,
    [
      '2026-01-07 | +800.00 | 货款 | 丁公司 | T1',
      '2026-01-08 | -300.00 | 房租 | 戊公司 | T2',
      '第5行：币种为 USD，与所选账户的 CNY 不一致',
    ],
  ],
  [
    'CMB: a payment that came back stands below zero among the outlays',
    `账号|币种|交易日|交易时间|借方金额|贷方金额|余额|摘要|流水号|收(付)方名称
     7559|人民币|20260109|101010|700.00||300.00|代发|C1|己
     7559|人民币|20260109|111111|-700.00||1000.00|退汇|C2|己
     7559|人民币|20260110|121212|10.00||990.00|手续费|C3|`,
    [
      '2026-01-09 | -700.00 | 代发 | 己 | C1',
      '2026-01-09 | +700.00 | 退汇 | 己 | C2',
      '2026-01-10 | -10.00 | 手续费 |  | C3',
    ],
  ],
  [
    'CITIC: the heading again on each page, opening and closing balances between',
    `交易日期|借方发生额|贷方发生额|账户余额|对方账户名称|摘要|柜员交易号
     2026/1/1||||上期余额||
     2026/1/3|5.00||95.00||账户管理费|EB1
     本页小计|5.00||||
     交易日期|借方发生额|贷方发生额|账户余额|对方账户名称|摘要|柜员交易号
     2026/1/4||5.00|100.00|庚公司|退费|EB2
     以上为全部明细，打印时间 2026-02-01`,
    ['2026-01-03 | -5.00 | 账户管理费 |  | EB1', '2026-01-04 | +5.00 | 退费 | 庚公司 | EB2'],
  ],
  [
    'BOCOM: a mark beside the amount, and a row without one',
    `交易时间|摘要|借贷标志|交易金额|对方户名|交易流水号
     2026-01-11 08:00:00|网上转账|借|88.00|辛公司|000123
     2026-01-12 08:00:00|网上转账|贷|99.00|壬公司|="000124"
     2026-01-12 08:00:00|网上转账||77.00|壬公司|000125`,
    [
      '2026-01-11 | -88.00 | 网上转账 | 辛公司 | 000123',
      '2026-01-12 | +99.00 | 网上转账 | 壬公司 | 000124',
      '第4行：无法判断是收入还是支出，请填写“借贷标志”，或在金额前加正负号',
    ],
  ],
  [
    'a personal account: income and outlay below one heading',
    `交易日期|摘要|交易金额||余额
     ||收入|支出|
     46025|工资|￥3,000.00||3,000.00
     46026.5|消费||19.989999999999998|2,980.01`,
    ['2026-01-03 | +3000.00 | 工资 |  | ', '2026-01-04 | -19.99 | 消费 |  | '],
  ],
  [
    'a bank in America, where one day shows which number is the month',
    `Details|Posting Date|Description|Amount|Type|Balance|Check or Slip #
     DEBIT|01/13/2026|CLOUD HOSTING|-50.00|ACH_DEBIT|50.00|
     CREDIT|01/05/2026|CUSTOMER|100.00|ACH_CREDIT|100.00|`,
    ['2026-01-13 | -50.00 | CLOUD HOSTING |  | ', '2026-01-05 | +100.00 | CUSTOMER |  | '],
  ],
  [
    'a bank in Hong Kong',
    `Date|Description|Withdrawal|Deposit|Balance
     05/01/2026|BALANCE B/F|||100.00
     13/01/2026 09:30|TOTAL ENERGIES LTD|80.00||20.00
     |TOTAL|80.00||`,
    ['2026-01-13 | -80.00 | TOTAL ENERGIES LTD |  | '],
  ],
  [
    'references that a spreadsheet program has spoiled',
    `日期|收入|支出|交易流水号
     2026-01-03|1||1.23456789012346E+19
     2026-01-03|2||12345678901234500000
     2026-01-03|3||12345678901234567890`,
    ['2026-01-03 | +1.00 |  |  | ', '2026-01-03 | +2.00 |  |  | ', '2026-01-03 | +3.00 |  |  | 12345678901234567890'],
  ],
  [
    'a company’s own journal, where balances show that income stands on the debit side',
    `日期|摘要|借方|贷方|余额
     2026-01-03|收款|100.00||600.00
     2026-01-04|付款||40.00|560.00`,
    ['2026-01-03 | +100.00 | 收款 |  | ', '2026-01-04 | -40.00 | 付款 |  | '],
  ],
  [
    'only outlays below zero beside their marks, where balances show that they came back',
    `日期|借贷标志|金额|余额
     2026-01-04|借|-40.00|640.00
     2026-01-03|贷|100.00|600.00`,
    ['2026-01-04 | +40.00 |  |  | ', '2026-01-03 | +100.00 |  |  | '],
  ],
  [
    'rows that can’t be read in full',
    `日期|账号|收入|支出|摘要
     2026-02-30|1|5.00||
     1/3/2026|1|5.00||
     |1|5.00||
     2026-01-03|1|5.00|6.00|
     2026-01-03|1|约5元||
     2026-01-03|1|0.00|0.00|
     2026-01-03|6222 0000 1111 2222|5.00||
     2027-01-03|1|5.00||
     2026-01-03|1|5.00||好`,
    [
      '2026-01-03 | +5.00 | 好 |  | ',
      '第2行：日期“2026-02-30”无法识别，请写成 2026-01-03',
      '第3行：日期“1/3/2026”无法识别，请写成 2026-01-03',
      '第4行：缺少日期',
      '第5行：收入和支出都有金额，请分为两行',
      '第6行：金额“约5元”无法识别',
      '第7行：没有金额',
      '第9行：日期“2027-01-03”还没有到，请核对年份',
      '第8行：文件属于另一个账户（6222000011112222），请选择该账户后导入',
    ],
  ],
  [
    'nothing where another account stands above',
    `账号：6222 0000 1111 2222
     日期|收入|支出
     2026-01-03|5.00|`,
    ['文件属于另一个账户（6222000011112222），请选择该账户后导入'],
  ],
  [
    'amounts of which nothing tells the direction',
    `日期|金额
     2026-01-03|5.00`,
    ['第2行：无法判断是收入还是支出，请填写“借贷标志”，或在金额前加正负号'],
  ],
  [
    'amounts without a direction that balances prove to be income',
    `日期|金额|余额
     2026-01-03|5.00|5.00
     2026-01-04|6.00|11.00`,
    ['2026-01-03 | +5.00 |  |  | ', '2026-01-04 | +6.00 |  |  | '],
  ],
])('reads %s', (_, file, lines) => expect(read(file)).toEqual(lines))

// The last column is the first day expected, or undefined where the days must stay unread. For the
// American company 05/01 and 06/01 would be 1 May and 1 June, 31 days apart, but one day apart if
// read the other way, so its home order is not trusted. With 13/01 in the file the numbers decide
// and home no longer matters. Months written as words need no order at all.
it.each<[JurisdictionCode, string[], string | undefined]>([
  ['HK', ['05/01/2026', '06/01/2026'], '2026-01-05'],
  ['US', ['01/05/2026', '01/06/2026 09:30'], '2026-01-05'],
  // Two neighbouring days, or the first days of two months: from a bank elsewhere, perhaps.
  ['US', ['05/01/2026', '06/01/2026'], undefined],
  ['CN', ['05/01/2026'], undefined],
  ['US', ['05/01/2026', '13/01/2026'], '2026-01-05'],
  ['HK', ['5 Jan 2026'], '2026-01-05'],
  ['US', ['January 5, 2026'], '2026-01-05'],
])('takes days of a company in %s: %j', (jurisdiction, days, first) => {
  // The amount stands in the deposit column, so its direction is settled and only the day can make
  // a row fail.
  const rows = days.map((day) => `${day}|1.00|`)
  // Ten characters are the whole day of a payment, or the beginning of a message up to the first
  // slash of the day. Where the order is unknown both rows fail, so the first entry is the problem
  // of row 2, just below the heading.
  expect(read(['Date|Deposit|Withdrawal', ...rows].join('\n'), jurisdiction)?.[0]?.slice(0, 10)).toBe(
    first ?? '第2行：日期“05/',
  )
})

it('reads every sheet of a workbook, and a payment once that stands in two of them', () => {
  const sheet = (name: string, ...payments: string[]) => ({
    name,
    rows: rowsOf(['日期|收入|支出', ...payments].join('\n')),
  })
  // The cover has no table and drops out. The two equal payments of 1月 are both real, since lines
  // are compared only with those of earlier sheets; the two in 收入 then pair off with them, one to
  // one, and add nothing.
  const sheets = [
    { name: '封面', rows: rowsOf('某银行') },
    sheet('1月', '2026-01-03|5.00|', '2026-01-03|5.00|'),
    sheet('2月', '2026-02-01||6.00', '2月3日||7.00'),
    sheet('收入', '2026-01-03|5.00|', '2026-01-03|5.00|'),
  ]
  const statement = readBankStatements(sheets, owner)
  expect(statement?.lines.map(({ day }) => day)).toEqual(['2026-01-03', '2026-01-03', '2026-02-01'])
  // The day has no year and can't be read. The name of the sheet is put in front because more than
  // one sheet gave a statement.
  expect(statement?.problems).toEqual(['工作表“2月”第3行：日期“2月3日”无法识别，请写成 2026-01-03'])
  // The cover alone leaves no statement to return.
  expect(readBankStatements(sheets.slice(0, 1), owner)).toBeUndefined()
})

// An amount without a column for the day is not enough.
it('finds no statement in another table', () => expect(read('科目|金额\n现金|1')).toBeUndefined())
