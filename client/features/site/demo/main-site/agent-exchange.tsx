import { mainFigures, margin, marginSinceLastMonth, sinceLastMonth, yuan } from './figures.ts'

const { cash, revenue, expenses, profit, vouchers, unmatched, unmatchedLines } = mainFigures

const answer = `7 月经营概览（截至 7 月 28 日）
收入 ${yuan(revenue)}，${sinceLastMonth('revenue')}
支出 ${yuan(expenses)}，${sinceLastMonth('expenses')}
毛利润 ${yuan(profit)}，${sinceLastMonth('profit')}；毛利率 ${margin}，${marginSinceLastMonth}
现金及等价物 ${yuan(cash)}，${sinceLastMonth('cash')}

待处理
已过账凭证 ${vouchers.posted} 张，待审核 ${vouchers.awaitingReview} 张，AI 草稿 ${vouchers.drafts} 张
未匹配银行流水 ${unmatchedLines} 条：收款 ${unmatched.receipts} 笔、付款 ${unmatched.payments} 笔待确认

建议先审核那张凭证，要现在打开吗？`

/**
 * A block for each line: as one, the answer would be the largest text of the front page, and browsers would take the page
 * for finished only when the tour comes by here.
 */
export const DemoAgentExchange = () => (
  <div className="grid gap-3 p-3 text-sm">
    <p className="max-w-[85%] justify-self-start rounded-card bg-muted px-3 py-2">
      这个月经营情况怎么样？毛利率是多少？还有哪些账没处理？
    </p>
    <p className="ml-6 rounded-card bg-primary/8 px-3 py-2 tabular-nums leading-relaxed @lg:ml-16">
      {answer.split('\n\n').map((part) => (
        <span key={part} className="not-first:mt-[1lh] block">
          {part.split('\n').map((line) => (
            <span key={line} className="block">
              {line}
            </span>
          ))}
        </span>
      ))}
    </p>
  </div>
)
