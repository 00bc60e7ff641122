import { zodResolver } from '@hookform/resolvers/zod'
import { type FormEvent, useRef, useState } from 'react'
import { type DefaultValues, type FieldValues, type UseFormReturn, useForm } from 'react-hook-form'
import type { z } from 'zod'
import { type Leaving, useLeaveQuestion } from './tabs/leave-question.tsx'

export interface SavedFormOptions<Values extends FieldValues, Sent> {
  /** The endpoint's own, or one that extends it. */
  schema: z.ZodType<Sent, Values>
  start: DefaultValues<Values>
  /** What was typed earlier and not saved yet. */
  draft?: Values | undefined
  /** Fails only after telling the user, as `useWrite` does. */
  save: (sent: NoInfer<Sent>, form: UseFormReturn<Values, unknown, Sent>) => Promise<unknown>
  /** After the answer; without it the form stays, with what was saved. */
  onSaved?: (form: UseFormReturn<Values, unknown, Sent>) => void
}

export type SavedForm<Values extends FieldValues, Sent> = UseFormReturn<Values, unknown, Sent> &
  Leaving & {
    submit: (event: FormEvent) => void
    /** Only from the moment on at which all is right: a field that is disabled can't take the focus for its error. */
    isSaving: boolean
  }

/** The state of a form that is saved as a whole. While it holds what isn't saved, its tab is marked as unsaved. */
export function useSavedForm<Values extends FieldValues, Sent>({
  schema,
  start,
  draft,
  save,
  onSaved,
}: SavedFormOptions<Values, Sent>): SavedForm<Values, Sent> {
  const form = useForm({
    resolver: zodResolver(schema),
    defaultValues: start,
    ...(draft && { values: draft, resetOptions: { keepDefaultValues: true } }),
  })
  const isUnderWay = useRef(false)
  const [isSaving, setSaving] = useState(false)
  const leaving = useLeaveQuestion(form.formState.isDirty)

  const send = form.handleSubmit(async (sent) => {
    const typed = form.getValues()
    setSaving(true)
    try {
      await save(sent, form)
    } catch {
      return
    } finally {
      setSaving(false)
    }
    if (onSaved) onSaved(form)
    else form.reset(typed)
  })
  function submit(event: FormEvent) {
    event.preventDefault()
    // A form inside a dialog stands inside the page's form as far as React's events go.
    event.stopPropagation()
    if (isUnderWay.current) return
    isUnderWay.current = true
    void send(event).finally(() => {
      isUnderWay.current = false
    })
  }
  return { ...form, ...leaving, submit, isSaving }
}
