/*
 * Tells what a plan has produced, reading an untyped output payload whose fields are checked
 * before use. Rows of a batch appear whenever there are items; the outcome appears only for a
 * completed plan and depends on its tool. Outcome builds the address and Told adds the link if the
 * app has that page. Output that lacks the expected fields leads to no outcome rather than to a
 * broken link.
 */
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { hasPage } from '#client/shell/pages.ts'
import { ActionPlanErrorFixes } from '#domain/agent/plans/plan-labels.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { isRecord, recordOf } from '#domain/records.ts'

/**
 * The card uses this too: it decides on the confirm label and on the one-line form.
 */
export const isVoucherPlan = ({ tool_name: tool }: ActionPlan): boolean =>
  tool === 'apply_journal_entry' || tool === 'apply_journal_entry_batch'

const isText = (value: unknown): value is string => typeof value === 'string'

/** What came of the plan, and where it can be seen. */
export function ActionPlanResults({ plan }: { plan: ActionPlan }) {
  const output = recordOf(plan.output_payload)
  // Items that aren't records are dropped before numbering, so a row without an entry number is
  // named by its place among those kept.
  const items = Array.isArray(output.items) ? output.items.filter(isRecord) : []
  return (
    <>
      {items.length > 0 && <BatchRows items={items} />}
      {plan.status === 'completed' && <Outcome plan={plan} output={output} />}
    </>
  )
}

/**
 * The reason for a failure is looked up by its code. JOURNAL_ENTRY_PERIOD_LOCKED gives 期间已锁定, an
 * unlisted code gives 未完成. An id that isn't text, such as the number 1, isn't used as key; the
 * index is.
 */
const BatchRows = ({ items }: { items: Record<string, unknown>[] }) => (
  <div className="grid w-full gap-1">
    <p className="font-medium">批量处理结果</p>
    <ul className="grid gap-1">
      {items.map(({ id, entryNumber, status, errorCode }, index) => (
        <li key={isText(id) ? id : index} className="flex justify-between gap-3">
          <span className="min-w-0 truncate">{isText(entryNumber) ? entryNumber : `凭证 ${index + 1}`}</span>
          <span className={status === 'completed' ? 'text-success' : 'text-destructive'}>
            {status === 'completed' ? '已完成' : (ActionPlanErrorFixes[String(errorCode)]?.reason ?? '未完成')}
          </span>
        </li>
      ))}
    </ul>
  </div>
)

/**
 * The first match wins. A batch usually has no single journalId in its output, so it passes the
 * first case by and leaves the telling to its rows.
 */
function Outcome({ plan, output }: { plan: ActionPlan; output: Readonly<Record<string, unknown>> }) {
  if (isVoucherPlan(plan) && isText(output.journalId)) {
    const href = `/journal-entries?${new URLSearchParams({ id: output.journalId })}`
    return <Told text="凭证已写入凭证管理" href={href} link="查看凭证" />
  }
  if (plan.tool_name === 'apply_contract_obligation_resolution' && isText(output.contractId) && isText(output.id)) {
    const { contractId, id: obligationId, workspaceId } = output
    // The workspace is added only when it is text, because URLSearchParams would write a missing
    // value as the word undefined. With contract c and obligation o the query is
    // tab=contracts&contractId=c&obligationId=o.
    const query = { tab: 'contracts', contractId, obligationId, ...(isText(workspaceId) && { workspaceId }) }
    return <Told text="合同义务已更新" href={`/legal?${new URLSearchParams(query)}`} link="查看合同义务" />
  }
  // Matches any tool with this part in its name, such as bind_tax_correction_workbook.
  if (/tax_correction/.test(plan.tool_name) && isText(output.taskId)) {
    const href = `/agent?${new URLSearchParams({ task: output.taskId })}`
    return <Told text="报税更正任务已更新" href={href} link="打开任务" />
  }
  return plan.tool_name === 'update_workbook_cells' ? <NewWorkbook output={output} /> : null
}

/**
 * The sentence stays even where the page is missing; only the link is left out.
 */
const Told = ({ text, href, link }: { text: string; href: string; link: string }): ReactNode => (
  <p>
    {text}{' '}
    {hasPage(href) && (
      <Link to={href} className="text-primary hover:underline">
        {link}
      </Link>
    )}
  </p>
)

function NewWorkbook({ output }: { output: Readonly<Record<string, unknown>> }) {
  const { fileName, version, changedCells, downloadUrl } = output
  // All four fields are needed, or nothing is shown. The numbers are checked by type, so a count
  // of 0 changed cells still passes.
  if (!isText(fileName) || !isText(downloadUrl)) return null
  if (typeof version !== 'number' || typeof changedCells !== 'number') return null
  return (
    <div>
      <p className="font-medium">已生成工作簿新版本</p>
      <p>
        {fileName} · 版本 {version}
      </p>
      <p>已修改 {changedCells} 个单元格</p>
      <AttachmentLink href={downloadUrl} target="_blank" className="text-primary hover:underline">
        下载新版本
      </AttachmentLink>
    </div>
  )
}
