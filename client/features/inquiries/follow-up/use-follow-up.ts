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
  const [selected, setSelected] = useState<Inquiry | null>(null)
  /** The newest state that this page knows of, which the next save counts against. */
  const [stored, setStored] = useState<Inquiry | null>(null)
  /** What a colleague has saved and this page's user may have to take into account. */
  const [theirs, setTheirs] = useState<Inquiry | null>(null)

  const form = useSavedForm<TypedFollowUp, TypedFollowUp>({
    schema: Typed,
    start: { status: 'new', admin_note: '', assigned_to: '' },
    save: async ({ status, admin_note: note, assigned_to: assignee }, { reset }) => {
      if (!stored) return
      try {
        const { id, updated_at } = stored
        const body = { status, admin_note: note.trim() || null, assigned_to: assignee.trim() || null, updated_at }
        setStored(await mutateAsync({ params: { id }, body }))
        setTheirs(null)
      } catch (error) {
        const record = overtakenBy(error)
        if (record) {
          setStored(record)
          setTheirs(record)
          // What was typed here stays; the rest is taken over, or the next save would undo it.
          reset(typedOf(record), { keepDirtyValues: true })
        }
        throw error
      }
    },
  })

  const open = (inquiry: Inquiry) => {
    setSelected(inquiry)
    setStored(inquiry)
    setTheirs(null)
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
  return { form, selected, stored, theirs, place, open, select }
}
