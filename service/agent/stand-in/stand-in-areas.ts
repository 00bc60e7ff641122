/*
 * Maps a question to a tool that reads data, or to a fixed sentence naming the page to look at.
 * areaReadingFor tests the question against the areas and lets the one that fits turn the days and
 * facts into the tool's input. pageFor does the same with a list of its own and gives only text.
 * In both lists the first match wins, so moving an entry changes answers.
 */
import type { Day } from '#domain/dates.ts'
import { formTypesFor, returnKinds, type TaxFilingFormType } from '#domain/tax/returns/kinds.ts'
import type { Facts } from './facts.ts'
import { daysIn } from './spoken-days.ts'

type Reading = [tool: string, given: object, act: string]

interface Area {
  asks: RegExp
  tool: string
  act: string
  /**
   * Without this the tool is called with an empty object, as for 报销.
   */
  given?: (question: string, days: { start_date?: Day; end_date?: Day }, facts: Facts) => object
}

/** Bank, invoices, taxes, claims and staff. The ledgers answer whatever names an account or asks for a balance. */
const areas: readonly Area[] = [
  {
    asks: /调节表|对账(记录|单|历史|了|过)/,
    tool: 'reconciliation_records.query',
    act: '查看对账记录',
  },
  {
    asks: /(银行|匹配).*流水|流水.*匹配/,
    tool: 'bank_transactions.query',
    act: '查看银行流水',
    given: (question, days) => ({ ...(question.includes('匹配') && { status: 'unmatched' }), ...days }),
  },
  {
    asks: /发票/,
    tool: 'invoices.query',
    act: '查看发票',
    given: (question, { start_date: date_from, end_date: date_to }) => {
      // Buying is tested first: a question with both 收到 and 销售 counts as input, and one with
      // neither kind of word leaves the direction undefined.
      const direction = /进项|收到|采购/.test(question)
        ? 'input'
        : /销项|开出|开具|销售/.test(question)
          ? 'output'
          : undefined
      return { direction, date_from, date_to }
    },
  },
  {
    asks: /申报表|(增值税|企业所得税).*(多少|交|缴|报|确认)/,
    tool: 'tax_filing_forms.query',
    act: '查看纳税申报表',
    given: (question, _, facts) => ({ form_type: returnIn(question, facts) }),
  },
  { asks: /报销/, tool: 'expense_claim.query_own', act: '查看报销单' },
  {
    asks: /员工|在职|离职/,
    tool: 'employees.query',
    act: '查看员工档案',
    given: (question) => (question.includes('离职') ? { status: 'terminated' } : { status: 'active' }),
  },
]

/**
 * Only forms for the company's own kind of taxpayer are tried; a question that names none of them
 * gives undefined.
 */
function returnIn(question: string, { isGeneralTaxpayer }: Facts): TaxFilingFormType | undefined {
  const own = formTypesFor({ taxpayer_type: isGeneralTaxpayer ? 'general' : 'small_scale' })
  return own.find((type) => returnKinds[type].asked.test(question))
}

export function areaReadingFor(question: string, facts: Facts): Reading | undefined {
  // These words win over any area: “银行流水明细” gives undefined although 银行流水 would fit.
  if (/余额|科目|明细/.test(question)) return undefined
  const area = areas.find(({ asks }) => asks.test(question))
  return area && [area.tool, area.given?.(question, daysIn(question, facts.today), facts) ?? {}, area.act]
}

/**
 * “个税什么时候截止” fits the second and the third entry and gets the second.
 */
const pages: readonly [asks: RegExp, answer: string][] = [
  [/欠/, '每个客户和供应商的往来余额请在“账簿查询”的“辅助核算”中查看。'],
  [/工资|薪酬|个税|个人所得税/, '工资单、代扣个税和它们的申报情况请在“薪酬个税”中查看；工资金额不会提供给助手。'],
  [/税.*(报|截止|到期)|(报|截止|到期).*税/, '各项税的申报期限和办理情况请在“日历待办”中查看。'],
]

/** What no tool tells stands on a page. */
export const pageFor = (question: string): string | undefined => pages.find(([asks]) => asks.test(question))?.[1]
