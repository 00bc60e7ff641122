/*
 * Collects an appeal against a result of the assistant and sends it for the current workspace.
 * FormDialog holds the typed values and calls submit, which checks what must be there, builds the
 * body and sends it. A refusal by the service is marked at the fields it names and then thrown on,
 * so the dialog learns of it too. What was typed goes back to the opener when the form is put
 * aside.
 */
import type { UseFormReturn } from 'react-hook-form'
import { z } from 'zod'
import { showWarning } from '#client/core/errors/report.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { type AppealCategory, AppealCategoryOptions, longestAppeal } from '#domain/governance/appeals.ts'
import { useSubmitAppeal } from './use-appeals.ts'

/**
 * An empty string stands for a field not filled in, so the inputs have a value from the start.
 */
export interface TypedAppeal {
  appeal_type: AppealCategory
  subject: string
  description: string
  expected_result: string
  actual_result: string
}

type AppealForm = UseFormReturn<TypedAppeal, unknown, TypedAppeal>

/**
 * Without a check function z.custom accepts any value. It only gives the form its type; the tests
 * for missing input are in submit.
 */
const Typed = z.custom<TypedAppeal>()

/**
 * Also the list of known fields: markIssues looks up its keys to see whether an issue has a place
 * in the form.
 */
const start: TypedAppeal = {
  appeal_type: 'other',
  subject: '',
  description: '',
  expected_result: '',
  actual_result: '',
}

/** What the service finds wrong stands at its fields as well. */
function markIssues(error: unknown, { setError }: AppealForm): void {
  const issues = error instanceof ApiError ? error.data?.issues : undefined
  // Other errors, such as a lost connection, carry no list of issues and mark nothing.
  if (!Array.isArray(issues)) return
  // An issue at subject is shown there, while one at workspace_id is passed over, as the form has
  // no such field. Testing own keys alone keeps inherited names like toString from matching.
  for (const { path, message } of issues) if (Object.hasOwn(start, path)) setError(path, { message })
}

interface AppealSubmitDialogProps {
  /** What was typed before, when the form was only put aside. */
  draft?: TypedAppeal | undefined
  /** The conversation in which the answer stands. */
  conversationId?: string | undefined
  /** With what was typed, unless it was sent or dropped. */
  onClose: (kept?: TypedAppeal) => void
}

export function AppealSubmitDialog({ draft, conversationId, onClose }: AppealSubmitDialogProps) {
  const workspaceId = useWorkspaceId()
  const { mutateAsync } = useSubmitAppeal()

  // Has to reject whenever the appeal was not sent; a plain return would look like success to
  // whoever awaits it.
  async function submit(typed: TypedAppeal, form: AppealForm) {
    const { appeal_type, subject, description, ...results } = typed
    // Names one problem at a time, the workspace first: without one, an empty title is not
    // mentioned yet. The empty string means that nothing is missing.
    const missing = !workspaceId ? '请先选择工作区' : !subject || !description ? '请填写标题和详细描述' : ''
    if (missing) {
      showWarning(missing)
      throw new Error(missing)
    }
    // Spreading an empty string or undefined adds nothing, so optional parts left empty are absent
    // from the body. With an expected result typed and no actual one, only expected_result is
    // sent.
    const sending = mutateAsync({
      body: {
        workspace_id: workspaceId,
        appeal_type,
        subject,
        description,
        ...(results.expected_result && { expected_result: results.expected_result }),
        ...(results.actual_result && { actual_result: results.actual_result }),
        ...(conversationId && { related_conversation_id: conversationId }),
      },
    })
    await sending.catch((error: unknown) => {
      markIssues(error, form)
      throw error
    })
  }

  // An appeal from a conversation starts in the chat category instead of other. The two ways out
  // differ: onClose is called without a value, so the opener forgets its draft, while onKeep
  // passes on what was typed.
  return (
    <FormDialog<TypedAppeal, TypedAppeal>
      title="提交算法结果申诉"
      description="如果您认为 AI 识别或推荐结果有误，请详细描述问题，我们会尽快处理"
      schema={Typed}
      start={conversationId ? { ...start, appeal_type: 'ai_chat_inappropriate' } : start}
      draft={draft}
      save={submit}
      action="提交申诉"
      busy="提交中..."
      onClose={() => onClose()}
      onKeep={onClose}
    >
      {({ control, watch }) => (
        <>
          <ChoiceField
            control={control}
            name="appeal_type"
            label="问题类型"
            isRequired
            options={AppealCategoryOptions}
            className="col-span-full"
          />
          <TextField
            control={control}
            name="subject"
            label="问题标题"
            isRequired
            maxLength={longestAppeal.subject}
            placeholder="简要描述问题（5-200 字符）"
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="description"
            label="详细描述"
            isRequired
            rows={6}
            maxLength={longestAppeal.description}
            placeholder="请详细描述遇到的问题，包括具体场景、错误内容等（10-2000 字符）"
            hint={`${watch('description').length} / ${longestAppeal.description} 字符`}
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="expected_result"
            label="期望的正确结果（可选）"
            rows={3}
            maxLength={longestAppeal.result}
            placeholder="您认为正确的结果应该是什么？"
          />
          <LongTextField
            control={control}
            name="actual_result"
            label="实际的错误结果（可选）"
            rows={3}
            maxLength={longestAppeal.result}
            placeholder="AI 实际给出的错误结果是什么？"
          />
        </>
      )}
    </FormDialog>
  )
}
