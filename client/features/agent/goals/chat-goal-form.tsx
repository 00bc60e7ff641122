import { TargetIcon } from '@phosphor-icons/react/Target'
import { XIcon } from '@phosphor-icons/react/X'
import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Input } from '#client/ui/input.tsx'
import type { NewGoal } from '../requests.ts'
import { changeDraft, draftIn, noGoal, useAgentState } from '../state/state.ts'
import { Act, byKeys } from './chat-goal-bar.tsx'

interface ChatGoalFormProps {
  onCreate: (goal: NewGoal) => void
  pending?: boolean
}

/** What is typed belongs to the conversation, like any other text of its composer. */
export function ChatGoalForm({ onCreate, pending = false }: ChatGoalFormProps) {
  const typed = useAgentState((state) => draftIn(state).goal)
  const [isOpen, setOpen] = useState(typed !== noGoal)
  const objective = typed.objective.trim()
  const type = (change: Partial<typeof typed>) => changeDraft({ goal: { ...typed, ...change } })
  const cancel = () => {
    changeDraft({ goal: noGoal })
    setOpen(false)
  }
  const create = () => {
    if (objective && !pending) onCreate({ objective, tokenBudget: Number(typed.budget) || undefined })
  }
  if (!isOpen) {
    return (
      <Button
        type="button"
        variant="ghost"
        size="sm"
        aria-label="设置长期目标"
        className="min-h-9 w-full justify-start rounded-none border-b bg-sidebar px-3 font-normal text-muted-foreground"
        onClick={() => setOpen(true)}
      >
        <TargetIcon aria-hidden />
        <span className="truncate">设置一个长期目标，让助手持续围绕它推进</span>
      </Button>
    )
  }
  const keys = byKeys({ Enter: create, Escape: cancel })
  return (
    <fieldset
      aria-label="设置长期目标"
      className="flex min-w-0 flex-wrap items-center gap-1.5 border-b bg-sidebar py-1.5 pr-1 pl-3"
    >
      <div className="flex flex-1 items-center gap-1.5 max-md:basis-full">
        <TargetIcon aria-hidden className="size-icon shrink-0 text-primary" />
        <Input
          autoFocus
          aria-label="目标内容"
          placeholder="目标，例如：完成 2025 年报更正并取得受理回执"
          maxLength={4000}
          disabled={pending}
          value={typed.objective}
          onChange={({ target }) => type({ objective: target.value })}
          onKeyDown={keys}
        />
      </div>
      <Input
        aria-label="Token 预算（可选）"
        placeholder="Token 预算"
        inputMode="numeric"
        maxLength={9}
        disabled={pending}
        className="w-28 max-md:flex-1"
        value={typed.budget}
        onChange={({ target }) => type({ budget: target.value.replace(/\D/g, '') })}
        onKeyDown={keys}
      />
      <Button type="button" size="sm" disabled={pending || !objective} onClick={create}>
        开始
      </Button>
      <Act label="取消设置目标" icon={XIcon} disabled={pending} onClick={cancel} />
    </fieldset>
  )
}
