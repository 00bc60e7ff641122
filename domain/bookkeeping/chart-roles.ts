/**
 * What accounts are for, by their codes. Every company keeps the chart of small enterprises, also one that follows the
 * general standard, whose forms are filled from the same accounts. An account below one of these plays its role too.
 */
export const AccountCodes = {
  cash: '1001',
  bank: '1002',
  otherMoney: '1012',
  receivables: '1122',
  prepayments: '1123',
  otherReceivables: '1221',
  materials: '1403',
  materialVariances: '1404',
  goods: '1405',
  equityInvestments: '1511',
  fixedAssets: '1601',
  depreciation: '1602',
  livingAssets: '1621',
  livingDepreciation: '1622',
  intangibleAssets: '1701',
  amortization: '1702',
  deferredExpenses: '1801',
  pendingLosses: '1901',
  shortTermLoans: '2001',
  payables: '2202',
  advancesReceived: '2203',
  wages: '2211',
  taxes: '2221',
  profitPayable: '2232',
  otherPayables: '2241',
  longTermLoans: '2501',
  capital: '3001',
  yearProfit: '3103',
  retainedProfit: '3104',
  revenue: '5001',
  otherRevenue: '5051',
  nonOperatingIncome: '5301',
  costOfSales: '5401',
  otherCosts: '5402',
  taxesAndSurcharges: '5403',
  sellingExpenses: '5601',
  administrativeExpenses: '5602',
  financialExpenses: '5603',
  nonOperatingExpenses: '5711',
  incomeTaxExpense: '5801',
} as const
export type ChartRole = keyof typeof AccountCodes

/** What a company pays with. */
export const MoneyRoles = ['cash', 'bank', 'otherMoney'] as const satisfies ChartRole[]

/** What running the company costs, by what it is for. */
export const ExpenseRoles = [
  'sellingExpenses',
  'administrativeExpenses',
  'financialExpenses',
] as const satisfies ChartRole[]
export type ExpenseRole = (typeof ExpenseRoles)[number]
export const isExpense = (role: ChartRole): role is ExpenseRole => ExpenseRoles.some((expense) => expense === role)

export const plays = ({ code }: { code: string }, ...roles: readonly ChartRole[]): boolean =>
  roles.some((role) => code.startsWith(AccountCodes[role]))

/** The same for the database: `account.code ~ codePattern('taxes')`. */
export const codePattern = (...roles: readonly ChartRole[]): string =>
  `^(${roles.map((role) => AccountCodes[role]).join('|')})`

/** What is paid with, and taxes themselves: all other accounts on the debit side can hold something that was bought. */
export const NotBoughtRoles = [
  ...MoneyRoles,
  'taxes',
  'taxesAndSurcharges',
  'incomeTaxExpense',
] as const satisfies ChartRole[]
export const isBought = (account: { code: string; direction: 'debit' | 'credit' }): boolean =>
  account.direction === 'debit' && !plays(account, ...NotBoughtRoles)

/** What can be sold without being income: machines, buildings and rights, whatever their accounts. */
export const isMachine = ({ code }: { code: string }): boolean => /^1[67]/.test(code)
export const isStock = ({ code }: { code: string }): boolean => code.startsWith('14')

/** Against what stocks leave that nobody bought: a supplier takes them back, or they are lost. */
export const NotSoldRoles = [...MoneyRoles, 'payables', 'prepayments', 'pendingLosses'] as const satisfies ChartRole[]

/** Parts of an account with a role of their own. Companies number them as they like, so their names tell. */
export const PartRoles = {
  vat: { of: 'taxes', name: /^应交增值税$/ },
  outputTax: { of: 'taxes', name: /^(?!待).*销项税额$/ },
  /** Of general taxpayers, at 5 or 3 %. It is paid from the same account. */
  simplifiedTax: { of: 'taxes', name: /^简易计税$/ },
  inputTax: { of: 'taxes', name: /^(?!待).*进项税额$/ },
  /** Input tax that may be deducted once its invoice is certified. */
  waitingInputTax: { of: 'taxes', name: /^待.*进项税额$/ },
  inputTaxTransferredOut: { of: 'taxes', name: /进项税额转出/ },
  prepaidVat: { of: 'taxes', name: /^(预交增值税|已交税金)$/ },
  withheldTax: { of: 'taxes', name: /个人所得税$/ },
  staffCosts: { of: 'administrativeExpenses', name: /薪|工资|人工/ },
  salesStaffCosts: { of: 'sellingExpenses', name: /薪|工资|人工/ },
  staffWages: { of: 'wages', name: /工资|薪/ },
  /** What is kept from wages and passed on. */
  staffInsurance: { of: 'otherPayables', name: /社保|社会保险|养老|医保|失业/ },
  staffHousingFund: { of: 'otherPayables', name: /公积金/ },
  undistributedProfit: { of: 'retainedProfit', name: /未分配利润$/ },
} as const satisfies Record<string, { of: ChartRole; name: RegExp }>
export type PartRole = keyof typeof PartRoles

/** Purposes are the names from the second level on. */
export const playsPart = (account: { code: string; purposes: readonly string[] }, role: PartRole): boolean => {
  const { of, name } = PartRoles[role]
  return plays(account, of) && account.purposes.some((purpose) => name.test(purpose))
}
