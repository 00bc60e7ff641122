/*
 * Shows an imitated terminal in which tabs choose one of several sample commands, with a button to
 * copy it. The commands and their outputs are fixed texts and nothing is run. One index in state
 * decides the highlighted tab, the command, its output and what gets copied.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { CopyIcon } from '@phosphor-icons/react/Copy'
import { TerminalWindowIcon } from '@phosphor-icons/react/TerminalWindow'
import { useState } from 'react'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import type { SiteLocale } from '#domain/sites.ts'
import { useCopied } from '../../use-copied.ts'
import { entryPointTexts } from './entry-point-texts.ts'

/**
 * Has a name of its own because it is both the first entry and the fallback for an index outside
 * the list.
 */
const initialize = {
  label: '初始化工作区',
  command: 'zelm init --workspace current',
  output: 'Workspace ready: current',
}

/**
 * The order must match texts.tabs, from which the visible tab names are read by position; the
 * labels here serve the component as React keys.
 */
export const CliWorkflowCommands = [
  initialize,
  {
    label: '登录并确认',
    command: 'zelm auth login --browser',
    output: 'Authenticated · confirmation required for writes',
  },
  { label: '查看账簿', command: 'zelm ledger list --period 2026-08', output: '48 entries · 3 pending review' },
  {
    label: '导出报表',
    command: 'zelm reports export --type balance-sheet --format xlsx',
    output: 'Exported: balance-sheet-2026-08.xlsx',
  },
]

export function CliTerminal({ locale }: { locale: SiteLocale }) {
  const texts = entryPointTexts[locale]
  const [chosen, choose] = useState(0)
  const { isCopied, copy, forget } = useCopied(2000)
  // Copying takes this command alone, without the prompt sign or the output.
  const { command, output } = CliWorkflowCommands[chosen] ?? initialize
  // Splits off the first word to colour it: zelm init --workspace current gives zelm and three
  // more parts, which are joined again with spaces when drawn.
  const [program, ...rest] = command.split(' ')
  // Capitalised so that JSX treats it as a component.
  const CopyMark = isCopied ? CheckIcon : CopyIcon
  return (
    <figure
      aria-label={texts.terminal}
      className="dark min-w-0 overflow-hidden rounded-card bg-card text-foreground text-sm"
    >
      <div className="flex items-center gap-3 border-border border-b px-3 py-1.5 text-muted-foreground text-xs">
        <span aria-hidden className="flex gap-1.5">
          {[0, 1, 2].map((dot) => (
            <span key={dot} className="size-2.5 rounded-pill bg-input/60" />
          ))}
        </span>
        <TerminalWindowIcon aria-hidden className="size-icon" />
        <span lang="zh-CN">终端 · zsh</span>
        <ControlButton
          aria-label={texts.copyCommand}
          onClick={() => void copy(command)}
          className="ml-auto flex h-7 items-center gap-1 rounded-control-web px-2 text-foreground hover:bg-accent"
        >
          <CopyMark aria-hidden className="size-3.5" />
          {isCopied ? texts.copied : texts.copy}
        </ControlButton>
      </div>
      <div className="flex gap-1 overflow-x-auto border-border border-b p-1.5 text-xs [scrollbar-width:none]">
        {CliWorkflowCommands.map(({ label }, index) => (
          <ControlButton
            key={label}
            aria-pressed={index === chosen}
            onClick={() => {
              choose(index)
              // Resets the copied state, since the check mark would otherwise stand beside a
              // command that hasn't been copied.
              forget()
            }}
            className={cn(
              'h-7 shrink-0 whitespace-nowrap rounded-control-web px-2.5 text-muted-foreground -outline-offset-2',
              index === chosen && 'bg-accent text-foreground',
            )}
          >
            {texts.tabs[index]}
          </ControlButton>
        ))}
      </div>
      <pre
        // biome-ignore lint/a11y/noNoninteractiveTabindex: on narrow screens the keyboard scrolls it
        tabIndex={0}
        className="focus-ring -outline-offset-2 overflow-x-auto px-4 py-3 font-mono leading-relaxed"
      >
        <span className="text-muted-foreground">$</span> <span className="text-primary">{program}</span>{' '}
        {rest.join(' ')}
        {'\n'}
        <span className="text-success">✓</span> <span className="text-muted-foreground">{output}</span>
      </pre>
    </figure>
  )
}
