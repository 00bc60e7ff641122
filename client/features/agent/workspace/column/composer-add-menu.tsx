/*
 * Draws a plus button that opens a menu of things to bring into a question: files, a working
 * directory, a goal and plan mode. It keeps no state of its own, so each choice only calls a
 * handler from the props, and the caller decides what follows. The entries for a directory and a
 * goal appear only when their handlers are given, while files and plan mode are there either way.
 */
import type { Icon } from '@phosphor-icons/react'
import { FolderOpenIcon } from '@phosphor-icons/react/FolderOpen'
import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { PaperclipIcon } from '@phosphor-icons/react/Paperclip'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { TargetIcon } from '@phosphor-icons/react/Target'
import { Button } from '#client/ui/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'

interface ComposerAddMenuProps {
  /**
   * The four handlers are gathered into `on` by the rest pattern, since the other props are taken
   * out by name.
   */
  onPickFiles: () => void
  /** Absent where a conversation can have no goal. */
  onSetGoal?: (() => void) | undefined
  onPlanMode: () => void
  /** Only where an agent works on this machine. */
  onAddWorkspace?: (() => void) | undefined
  /**
   * Changes only the hint of the plan mode entry. Choosing it calls onPlanMode in both cases, so
   * the caller has to know whether that means on or off.
   */
  planModeActive?: boolean
  disabled?: boolean
  uploadLabel?: string
  uploadHint?: string
}

/** All that can be added to the next question. */
export const ComposerAddMenu = ({
  planModeActive = false,
  disabled = false,
  uploadLabel = '上传文件',
  uploadHint = 'PDF、图片与 Office 文档',
  ...on
}: ComposerAddMenuProps) => (
  <DropdownMenu>
    <DropdownMenuTrigger asChild>
      <Button type="button" variant="ghost" size="icon-sm" aria-label="添加" title="添加" disabled={disabled}>
        <PlusIcon aria-hidden />
      </Button>
    </DropdownMenuTrigger>
    <DropdownMenuContent side="top" align="start">
      <DropdownMenuLabel>添加</DropdownMenuLabel>
      <Item icon={PaperclipIcon} title={uploadLabel} hint={uploadHint} onSelect={on.onPickFiles} />
      {on.onAddWorkspace && (
        <Item
          icon={FolderOpenIcon}
          title="添加工作目录"
          hint="授权一个本地目录给本地 Agent"
          onSelect={on.onAddWorkspace}
        />
      )}
      {on.onSetGoal && <Item icon={TargetIcon} title="目标" hint="设置要持续追求的目标" onSelect={on.onSetGoal} />}
      <Item
        icon={ListChecksIcon}
        title="计划模式"
        hint={planModeActive ? '已开启计划模式' : '开启计划模式'}
        onSelect={on.onPlanMode}
      />
    </DropdownMenuContent>
  </DropdownMenu>
)

interface ItemProps {
  icon: Icon
  title: string
  hint: string
  onSelect: () => void
}

/**
 * The icon is renamed to Drawing because JSX takes a lowercase tag for an HTML element.
 */
const Item = ({ icon: Drawing, title, hint, onSelect }: ItemProps) => (
  <DropdownMenuItem onSelect={onSelect}>
    <Drawing aria-hidden />
    <span>
      {title}
      <span className="block text-muted-foreground text-xs">{hint}</span>
    </span>
  </DropdownMenuItem>
)
