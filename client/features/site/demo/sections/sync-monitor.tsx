/*
 * Draws a still picture of a sync: a header with a running mark, a column of pipeline steps and a
 * box of workflow chips, with a caption below. Nothing in it has state or loads data, so the
 * running mark and the check on each step are fixed parts of the drawing. Words that follow the
 * page come from `integrationTexts`, and the constant Chinese ones sit in the two lists here.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import type { SiteLocale } from '#domain/sites.ts'
import { integrationTexts } from './integration-texts.ts'

/**
 * Drawn from top to bottom in this order, as label and detail. A short line under each step joins
 * it to the next and is hidden after the last, so a step can be added without touching the markup.
 * The label is the React key and has to be unique.
 */
const IntegrationPipelineSteps = [
  ['SAP OData', '业务伙伴'],
  ['安全同步网关', 'OAuth · 增量链接'],
  ['Zelmora 工作区', 'API Key · MCP · 审计'],
] as const

const IntegrationWorkflowChips = ['AI 记账', '税务合规', '合同审查', '审计留痕']

/** A drawing of how a connection works. Its Chinese words are the same on every page. */
export function SyncMonitor({ locale }: { locale: SiteLocale }) {
  // Only these texts change with the locale. The Chinese parts carry their own `lang="zh-CN"`,
  // because the figure otherwise inherits the language of the page around it and a screen reader
  // would read them with the wrong voice.
  const texts = integrationTexts[locale]
  return (
    <figure className="grid gap-2.5">
      <div className="dark grid gap-4 rounded-card bg-card p-4 text-foreground text-sm md:p-5">
        <div className="flex items-start justify-between gap-3">
          <div>
            <p lang="zh-CN" className="text-muted-foreground text-xs uppercase tracking-wider">
              集成监控
            </p>
            <p className="font-semibold text-base">{texts.monitor}</p>
          </div>
          <span className="flex shrink-0 items-center gap-1.5 rounded-pill bg-success/15 px-2 py-0.5 text-success text-xs">
            <span aria-hidden className="size-1.5 rounded-pill bg-success" />
            {texts.running}
          </span>
        </div>
        <ol lang="zh-CN">
          {IntegrationPipelineSteps.map(([label, detail]) => (
            <li key={label} className="after:ml-6 after:block after:h-3 after:w-px after:bg-input last:after:hidden">
              <div className="flex items-center justify-between gap-3 rounded-control-web border border-border bg-background px-3 py-2">
                <div>
                  <p className="font-mono">{label}</p>
                  <p className="text-muted-foreground text-xs">{detail}</p>
                </div>
                <CheckIcon aria-hidden className="size-icon shrink-0 text-success" />
              </div>
            </li>
          ))}
        </ol>
        <div className="grid gap-2.5 rounded-control-web border border-border p-3">
          <p className="flex justify-between gap-3">
            <span className="font-medium">{texts.workflow}</span>
            <span className="text-muted-foreground text-xs">{texts.auditable}</span>
          </p>
          <ul lang="zh-CN" className="grid grid-cols-2 gap-2">
            {IntegrationWorkflowChips.map((chip) => (
              <li key={chip} className="rounded-control-web bg-accent px-2.5 py-1.5 text-xs">
                {chip}
              </li>
            ))}
          </ul>
        </div>
      </div>
      <figcaption className="text-muted-foreground text-xs">{texts.caption}</figcaption>
    </figure>
  )
}
