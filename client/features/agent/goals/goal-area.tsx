import { isReadOnly, useAgentState } from '../state/state.ts'
import { type useChatGoal, useChatGoalMutations } from './chat-goal.ts'
import { ChatGoalBar } from './chat-goal-bar.tsx'
import { ChatGoalForm } from './chat-goal-form.tsx'
import { useGoalAutoContinue } from './use-goal-auto-continue.ts'

interface GoalAreaProps {
  chatId: string | null
  read: ReturnType<typeof useChatGoal>
  /** Its person has asked to set one. */
  isWanted: boolean
  onSet: () => void
}

/** The goal of the open chat, which it also sends on, or the form for a new one. */
export function GoalArea({ chatId, read, isWanted, onSet }: GoalAreaProps) {
  const isLocked = useAgentState(isReadOnly)
  const { create, update, clear } = useChatGoalMutations(chatId)
  const isChanging = update.isPending || clear.isPending
  useGoalAutoContinue({ ...read, chatId, isChanging })
  const { goal } = read
  if (goal) {
    return (
      <ChatGoalBar
        key={goal.goalId}
        goal={goal}
        pending={isChanging}
        onPause={() => update.mutateAsync({ status: 'paused' })}
        onResume={() => update.mutateAsync({ status: 'active' })}
        onClear={() => clear.mutateAsync()}
        onEdit={isLocked ? undefined : (objective) => update.mutateAsync({ objective })}
      />
    )
  }
  if (!isWanted || isLocked) return null
  return <ChatGoalForm pending={create.isPending} onCreate={(goal) => create.mutate(goal, { onSuccess: onSet })} />
}
