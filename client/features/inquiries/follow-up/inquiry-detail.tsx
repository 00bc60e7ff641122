/*
 * Shows one chosen inquiry as the customer sent it, and under it a form for status, assignee and
 * internal note. It keeps no state of its own: the record, the form and the card's ref come from
 * useFollowUp. Submitting runs the save there, which sends the fields with the record's updated_at
 * and puts the answered record back into `selected`, so the facts above the form change too.
 */
import { FloppyDiskIcon } from '@phosphor-icons/react/FloppyDisk'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Form } from '#client/ui/form.tsx'
import { ChoiceField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type Inquiry, longestFollowUp } from '#domain/inquiries/api.ts'
import { InquiryStatusOptions } from '#domain/inquiries/options.ts'
import type { useFollowUp } from './use-follow-up.ts'

/**
 * The contact line drops empty parts before joining: a phone and a channel without an e-mail give
 * "phone · channel", with no doubled dot. The last fact falls back to the source when the campaign
 * slug is null or empty.
 */
const Asked = ({ inquiry }: { inquiry: Inquiry }) => (
  <div className="grid gap-3">
    <div className="grid gap-0.5">
      <p className="font-semibold">
        {inquiry.contact_name} · {inquiry.company_name}
      </p>
      <p className="wrap-anywhere text-muted-foreground text-sm">
        {[inquiry.contact_phone, inquiry.contact_email, inquiry.contact_channel].filter(Boolean).join(' · ')}
      </p>
    </div>
    <p className="wrap-anywhere max-h-60 overflow-y-auto whitespace-pre-wrap rounded-card bg-muted p-3 text-sm">
      {inquiry.description}
    </p>
    <dl className="grid grid-cols-2 gap-x-6 gap-y-2">
      <Fact name="项目阶段：" missing="—">
        {inquiry.project_stage}
      </Fact>
      <Fact name="预算：" missing="—">
        {inquiry.budget_range}
      </Fact>
      <Fact name="启动时间：" missing="—">
        {inquiry.start_timing}
      </Fact>
      <Fact name="活动来源：" missing="—">
        {inquiry.campaign_slug || inquiry.source}
      </Fact>
    </dl>
  </div>
)

/**
 * `place` has to stay on the card, since select in useFollowUp measures its top edge to decide
 * whether to scroll.
 */
export function InquiryDetail({ form, selected, place }: ReturnType<typeof useFollowUp>) {
  const { control, isSaving } = form
  // Until a record is chosen the form holds only blank start values, and its save would return
  // without sending.
  if (!selected) return null
  // Only a hint: the field itself holds assigned_to, not the e-mail.
  const assignee = selected.assignee_email
  return (
    <Card ref={place} className="scroll-mt-3 self-start">
      <CardBar title="需求详情" />
      <div className="grid gap-4 p-3">
        <Asked inquiry={selected} />
        <Form {...form}>
          <form noValidate onSubmit={form.submit} className="border-t pt-4">
            <fieldset disabled={isSaving} className="grid min-w-0 gap-4">
              <ChoiceField control={control} name="status" label="状态" options={InquiryStatusOptions} />
              <TextField
                control={control}
                name="assigned_to"
                label="负责人用户 ID（可选）"
                placeholder="UUID"
                maxLength={longestFollowUp.assignee}
                hint={assignee ? `当前负责人：${assignee}` : '也可以填写账号的邮箱。'}
              />
              <LongTextField
                control={control}
                name="admin_note"
                label="内部跟进备注"
                rows={4}
                maxLength={longestFollowUp.note}
                placeholder="记录沟通结果、下一步和负责人…"
              />
              <Button type="submit" className="justify-self-start max-md:w-full">
                {isSaving ? <LoadingIndicator label="正在保存" /> : <FloppyDiskIcon aria-hidden />}
                保存跟进信息
              </Button>
            </fieldset>
          </form>
        </Form>
      </div>
      {form.question}
    </Card>
  )
}
