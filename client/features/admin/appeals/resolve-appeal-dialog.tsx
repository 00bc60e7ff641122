/*
 * The form by which an operator resolves or rejects an appeal, with its details shown above the
 * fields. What is typed goes from the form to decide, which refuses a blank reply and otherwise
 * sends the decision for the appeal it was given. The fields start anew with each mounting, since
 * the parent renders the dialog only while an appeal is chosen.
 */
import { z } from 'zod'
import { showWarning } from '#client/core/errors/report.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { BoundField, LongTextField } from '#client/ui/form-fields.tsx'
import { Segments } from '#client/ui/segments.tsx'
import { appealCategoryLabel, longestAppeal, type QueuedAppeal } from '#domain/governance/appeals.ts'
import { useResolveAppeal } from './use-appeal-queue.ts'

interface TypedDecision {
  /**
   * Narrower than the status of an appeal: only the two final outcomes can be sent from here.
   */
  status: 'resolved' | 'rejected'
  resolution: string
  admin_notes: string
}

/**
 * Without a check of its own, z.custom accepts whatever it gets, so the rule about blank replies
 * has to stand in decide.
 */
const Typed = z.custom<TypedDecision>()
const start: TypedDecision = { status: 'resolved', resolution: '', admin_notes: '' }

const outcomes = [
  { value: 'resolved', label: '已解决' },
  { value: 'rejected', label: '驳回申诉' },
] as const

/** Answers an appeal for good; its member reads the reply. */
export function ResolveAppealDialog({ appeal, onClose }: { appeal: QueuedAppeal; onClose: () => void }) {
  // The promise of mutateAsync is needed, because decide must settle together with the write;
  // mutate would return at once and hide a failure from the form.
  const { mutateAsync } = useResolveAppeal()

  async function decide({ status, resolution, admin_notes: notes }: TypedDecision) {
    // Trimming serves the check only. The throw makes the save fail after the warning, so a reply
    // of mere spaces never reaches the service.
    if (!resolution.trim()) {
      showWarning('请填写处理结果')
      throw new Error('no reply')
    }
    // The reply is sent as typed, spaces included. Empty notes are left out altogether: a bare
    // rejection carries just status and resolution.
    const body = { status, resolution, ...(notes && { admin_notes: notes }) }
    await mutateAsync({ params: { id: appeal.id }, body })
  }

  return (
    <FormDialog<TypedDecision, TypedDecision>
      title="处理申诉"
      description={appeal.subject}
      schema={Typed}
      start={start}
      save={decide}
      action="提交处理结果"
      busy="提交中..."
      onClose={onClose}
    >
      {({ control, watch }) => (
        <>
          <section aria-label="申诉详情" className="col-span-full rounded-card border p-3">
            <dl className="grid gap-x-6 gap-y-3 sm:grid-cols-2">
              <Fact name="类型：" isWide>
                {appealCategoryLabel(appeal.appeal_type)}
              </Fact>
              <Fact name="描述：" isWide>
                {/* However long it is, the dialog begins with it. */}
                <span className="block max-h-40 overflow-y-auto whitespace-pre-wrap break-words">
                  {appeal.description}
                </span>
              </Fact>
              {appeal.expected_result && <Fact name="期望结果：">{appeal.expected_result}</Fact>}
              {appeal.actual_result && <Fact name="实际结果：">{appeal.actual_result}</Fact>}
            </dl>
          </section>
          <BoundField control={control} name="status" label="处理结果" className="col-span-full justify-items-start">
            {({ value, onChange }) => (
              <Segments className="w-60" label="处理结果" value={value} options={outcomes} onChange={onChange} />
            )}
          </BoundField>
          <LongTextField
            control={control}
            name="resolution"
            label="回复内容"
            isRequired
            rows={6}
            maxLength={longestAppeal.reply}
            placeholder="向用户说明处理结果（10-2000 字）"
            hint={`${watch('resolution').length}/${longestAppeal.reply}`}
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="admin_notes"
            label="内部备注（可选）"
            rows={3}
            maxLength={longestAppeal.reply}
            placeholder="管理员内部备注，用户不可见"
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
