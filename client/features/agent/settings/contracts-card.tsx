/*
 * Explains in fixed text how the agent handles contracts, and links to the audit log for those who
 * may open it. It reads no contract data.
 */
import { Link } from 'react-router'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { Card, CardBar } from '#client/ui/card.tsx'

/**
 * Pairs of heading and text; the heading serves as the React key as well, so it has to be unique.
 */
const steps = [
  ['1. 分析', '读取已授权附件或粘贴文本，识别缺失项和疑似重复合同。'],
  ['2. 确认', '确认后才会新增或更新合同、付款计划与到期提醒。'],
  ['3. 审计', '方案、确认、执行、取消、过期和失败都会按工作区留痕。'],
]

/**
 * Used both for the permission check and as the link target, so that the two can't drift apart.
 */
const log = '/audit-logs'

export function ContractsCard() {
  const visitor = useNavContext()
  return (
    <Card className="@container">
      <CardBar title="Agent 如何处理合同">
        {canOpen(log, visitor) && (
          <Link to={log} className="pr-1 text-primary text-xs underline-offset-4 hover:underline">
            查看操作日志
          </Link>
        )}
      </CardBar>
      <div className="grid gap-3 px-table-cell-x py-3 text-sm">
        <p className="text-muted-foreground text-xs">
          分析不会写入合同台账。Agent
          会先提取合同编号、名称、类型、签约方、金额、期限、付款节点和提醒设置，并给出可审核方案。
        </p>
        <ol className="grid gap-3 @xl:grid-cols-3">
          {steps.map(([name, text]) => (
            <li key={name}>
              <p className="font-medium">{name}</p>
              <p className="text-muted-foreground text-xs">{text}</p>
            </li>
          ))}
        </ol>
      </div>
    </Card>
  )
}
