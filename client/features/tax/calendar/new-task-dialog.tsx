/*
 * A form for adding a custom task of the user's own. It starts with today's date and middling
 * choices, so a title is all that has to be filled in. FormDialog holds the values and the schema,
 * and saving hands them as the request body to the creation mutation.
 */
import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { CustomTaskCategories, CustomTaskPriorities, NewUserCustomTask } from '#domain/tax/calendar/inputs.ts'
import { useCreateUserCustomTask } from './use-user-custom-tasks.ts'

export function NewTaskDialog({ onClose }: { onClose: () => void }) {
  const today = useToday()
  // Only a failure is given words here.
  const creation = useCreateUserCustomTask({ failed: '创建失败' })
  // The title is trimmed for the readiness test, so one made of spaces does not count: "  "
  // becomes "" and the form is not ready. Clearing the date has the same effect. The save returns
  // the mutation's promise, which lets the dialog follow its outcome.
  return (
    <FormDialog
      title="新建合规事项"
      description="创建后会同时出现在日历、列表和已启用的时间轴视图中。"
      schema={NewUserCustomTask}
      start={{ title: '', due_date: today, description: '', category: 'general', priority: 'medium' }}
      action="创建事项"
      busy="创建中…"
      isReady={({ title, due_date }) => title.trim() !== '' && due_date !== ''}
      save={(body) => creation.mutateAsync({ body })}
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <TextField
            control={control}
            name="title"
            label="事项标题"
            placeholder="例如：准备合同盖章"
            maxLength={200}
            isRequired
            className="col-span-full"
          />
          <DayField control={control} name="due_date" label="截止日期" isRequired className="col-span-full" />
          <LongTextField
            control={control}
            name="description"
            label="说明（可选）"
            rows={3}
            maxLength={1000}
            className="col-span-full"
          />
          <ChoiceField control={control} name="category" label="事项类型" options={CustomTaskCategories} />
          <ChoiceField control={control} name="priority" label="优先级" options={CustomTaskPriorities} />
        </>
      )}
    </FormDialog>
  )
}
