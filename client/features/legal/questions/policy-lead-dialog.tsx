/*
 * Sends a link to a policy, with an optional title and reason, for inclusion in the knowledge
 * base. The form dialog checks the input against the schema and hands it to the save function,
 * which posts it and words its message by the ticket that comes back.
 */
import { showSuccess } from '#client/core/errors/report.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { PolicyLead } from '#domain/legal/questions/policy-link.ts'
import { useSubmitPolicyLead } from './questions.ts'

/** Somebody has found a policy that others should know too. */
export function PolicyLeadDialog({ onClose }: { onClose: () => void }) {
  const submission = useSubmitPolicyLead()
  const submit = async ({ url, submitted_title: title, note }: PolicyLead) => {
    // The form starts its optional fields as empty strings, and spreading an empty string adds
    // nothing. With no title and the note "x" the body is just url and note.
    const body = { url, ...(title && { submitted_title: title }), ...(note && { note }) }
    // Awaited so that a failure rejects the save and neither message below appears.
    const { ticket } = await submission.mutateAsync({ body })
    // A duplicate is no error, but nothing new was recorded either, so it gets a neutral message.
    if (ticket.status === 'duplicate') toast('该政策已在知识库中，无需重复提交')
    else showSuccess('政策线索已提交，审核通过后将收录进知识库')
  }
  return (
    <FormDialog
      title="提交政策线索"
      description="发现了对企业有用的政府政策？贴上链接，我们审核后会把它收录进合规知识库"
      schema={PolicyLead}
      start={{ url: '', submitted_title: '', note: '' }}
      action="提交线索"
      busy="提交中..."
      save={submit}
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <TextField
            control={control}
            name="url"
            label="政策链接"
            isRequired
            inputMode="url"
            maxLength={2000}
            placeholder="https://www.gov.cn/zhengce/… 或各地政府网站政策页"
            hint="仅接受政府网站（*.gov.cn）的文章页链接"
            className="col-span-full"
          />
          <TextField
            control={control}
            name="submitted_title"
            label="政策标题（可选）"
            maxLength={300}
            placeholder="例如：关于进一步完善创业场地扶持办法的通知"
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="note"
            label="推荐理由（可选）"
            rows={3}
            maxLength={2000}
            placeholder="这条政策对哪类企业/场景有帮助"
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
