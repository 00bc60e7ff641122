import { useRef, useState } from 'react'
import { z } from 'zod'
import { ApiError } from '#client/core/request/api-error.ts'
import { useSavedForm } from '#client/shell/use-saved-form.ts'
import type { Inquiry } from '#domain/inquiries/api.ts'
import type { InquiryStatus } from '#domain/inquiries/options.ts'
import { useUpdateInquiry } from './use-inquiries.ts'

interface TypedFollowUp {
  status: InquiryStatus
  admin_note: string
  assigned_to: string
}

const Typed = z.custom<TypedFollowUp>()

const typedOf = ({ status, admin_note: note, assigned_to: assignee }: Inquiry): TypedFollowUp => ({
  status,
  admin_note: note ?? '',
  assigned_to: assignee ?? '',
})

/** The record as somebody else has saved it meanwhile. */
const overtakenBy = (error: unknown): Inquiry | undefined =>
  error instanceof ApiError && error.status === 409 ? (error.data?.inquiry as Inquiry | undefined) : undefined

/** The request that is open and what is written about it. Another one is opened only after a question for typed text. */
export function useFollowUp() {
  const { mutateAsync } = useUpdateInquiry()
  /** In the newest state that this page knows of, which the next save counts against. */
  const [selected, setSelected] = useState<Inquiry | null>(null)

  const form = useSavedForm<TypedFollowUp, TypedFollowUp>({
    schema: Typed,
    start: selected ? typedOf(selected) : { status: 'new', admin_note: '', assigned_to: '' },
    isShared: true,
    save: async ({ status, admin_note: note, assigned_to: assignee }) => {
      if (!selected) return
      const { id, updated_at } = selected
      const body = { status, admin_note: note.trim() || null, assigned_to: assignee.trim() || null, updated_at }
      try {
        setSelected(await mutateAsync({ params: { id }, body }))
      } catch (error) {
        // A filter may have taken the record out of the list, so it comes with the refusal.
        setSelected(overtakenBy(error) ?? selected)
        throw error
      }
    },
  })

  const open = (inquiry: Inquiry) => {
    setSelected(inquiry)
    form.reset(typedOf(inquiry))
  }
  const place = useRef<HTMLDivElement>(null)
  const select = (inquiry: Inquiry) =>
    form.leave(() => {
      open(inquiry)
      // In a narrow window it stands below the list, where the press would seem to have done nothing.
      const { top = 0 } = place.current?.getBoundingClientRect() ?? {}
      if (top > innerHeight / 2) place.current?.scrollIntoView()
    })
  return { form, selected, place, open, select }
}
