/*
 * Holds the two dialogs that decide on a submitted policy link: one accepts it with a name,
 * jurisdiction and category, the other rejects it with an optional reason. Each gives a schema to
 * the form dialog, which hands the parsed values to save, and that sends them with the ticket's id
 * through a mutation. The schemas also reshape the input, so what is sent differs from what the
 * fields hold.
 */
import { useState } from 'react'
import { z } from 'zod'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { BoundField, ChoiceField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { SearchChoice } from '#client/ui/search-choice.tsx'
import {
  PolicyAcceptance,
  PolicyCategoryOptions,
  PolicyJurisdictions,
  type PolicySubmission,
} from '#domain/legal/regulations/submissions.ts'
import { useAcceptPolicySubmission, useRejectPolicySubmission } from './use-policy-submissions.ts'

interface DialogProps {
  ticket: PolicySubmission
  onClose: () => void
}

/**
 * The field rules are taken from the request's own schema, so form and request cannot drift apart.
 */
const { name, jurisdiction, categories } = PolicyAcceptance.shape
/**
 * The form asks for one category but the request takes a list, and an empty name is left out. An
 * empty name with "CN" and "other" becomes jurisdiction "CN" and categories ["other"].
 */
const Typed = z
  .object({ name, jurisdiction, category: categories.element })
  .transform(({ category, name, ...acceptance }) => ({ ...acceptance, ...(name && { name }), categories: [category] }))

/**
 * Stands for the whole country: it is the starting value and what an emptied choice goes back to.
 */
const country = 'CN'

interface JurisdictionChoiceProps {
  value: string
  onChange: (code: string) => void
}

/**
 * The whole country is no entry in the list but the state of having chosen nothing. So its code is
 * turned into an undefined value on the way in, and a cleared choice into the code on the way out.
 */
function JurisdictionChoice({ value, onChange, ...control }: JurisdictionChoiceProps) {
  const [text, setText] = useState('')
  // A place is found by any part of its label, or by its full code in either case. Empty text
  // matches every label, so the whole list is offered before typing.
  const found = PolicyJurisdictions.filter(
    (place) => place.value !== country && (place.label.includes(text) || place.value === text.toUpperCase()),
  )
  return (
    <SearchChoice
      {...control}
      what="辖区"
      none="全国"
      value={PolicyJurisdictions.find((place) => place.value === value && value !== country)}
      list={{ ...listed(found), isPlaceholderData: false }}
      onSearch={setText}
      onChange={(code) => onChange(code ?? country)}
      empty="没有匹配的辖区"
    />
  )
}

export function AcceptPolicySubmissionDialog({ ticket, onClose }: DialogProps) {
  const accepting = useAcceptPolicySubmission()
  // Derived from the ticket and not asked in the form: confirming this dialog also confirms the
  // suspected duplicate, and for other tickets false is sent.
  const confirmSuspectedDuplicate = ticket.status === 'suspected_duplicate'
  return (
    <FormDialog
      title="收录政策"
      schema={Typed}
      start={{ name: ticket.submitted_title ?? '', jurisdiction: country, category: 'other' }}
      action="确认收录"
      busy="抓取中…"
      save={(body) =>
        accepting.mutateAsync({ params: { id: ticket.id }, body: { ...body, confirmSuspectedDuplicate } })
      }
      onClose={onClose}
      className="max-w-xl"
    >
      {({ control }) => (
        <>
          <p className="col-span-full min-w-0 rounded-card border bg-muted/40 p-3 text-sm">
            <span className="block text-muted-foreground text-xs">待收录链接</span>
            <ExternalLink href={ticket.url} className="break-all text-primary hover:underline">
              {ticket.url}
            </ExternalLink>
          </p>
          <TextField
            control={control}
            name="name"
            label="政策名称"
            maxLength={300}
            placeholder="展示在法规源目录中的名称"
            className="col-span-full"
          />
          <BoundField control={control} name="jurisdiction" label="辖区">
            {(field) => <JurisdictionChoice {...field} />}
          </BoundField>
          <ChoiceField control={control} name="category" label="分类" options={PolicyCategoryOptions} />
          <p className="col-span-full text-muted-foreground text-xs">
            收录后会立即抓取原文、切分并存档；辖区若不在列表中，可直接输入形如 CN-ZJ-HZ 的编码（当前默认全国口径）。
          </p>
        </>
      )}
    </FormDialog>
  )
}

/**
 * Trimming comes before the length check, so spaces around the text do not count towards the 2000,
 * and a reason of spaces alone becomes empty.
 */
const Reason = z.object({ note: z.string().trim().max(2000, '驳回原因最多2000个字符') })

/**
 * The reason may stay empty. Then the body is sent without a note, not with an empty one.
 */
export function RejectPolicySubmissionDialog({ ticket, onClose }: DialogProps) {
  const rejecting = useRejectPolicySubmission()
  return (
    <FormDialog
      title="驳回线索"
      description={<span className="break-all">{ticket.url}</span>}
      schema={Reason}
      start={{ note: '' }}
      action="确认驳回"
      variant="destructive"
      save={({ note }) => rejecting.mutateAsync({ params: { id: ticket.id }, body: note ? { note } : {} })}
      onClose={onClose}
      className="max-w-xl"
    >
      {({ control }) => (
        <LongTextField
          control={control}
          name="note"
          label="驳回原因（提交者可见）"
          rows={3}
          maxLength={2000}
          placeholder="例如：非政策原文页 / 内容与知识库无关"
          className="col-span-full"
        />
      )}
    </FormDialog>
  )
}
