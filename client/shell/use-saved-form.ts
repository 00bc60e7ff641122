import { zodResolver } from '@hookform/resolvers/zod'
import { type FormEvent, useEffect, useRef, useState } from 'react'
import { type DefaultValues, type FieldValues, type UseFormReturn, useForm } from 'react-hook-form'
import type { z } from 'zod'
import type { FormStart } from '#domain/inputs.ts'
import { carriedOver, isSame, type Theirs } from '#domain/seen.ts'
import { type Leaving, useLeaveQuestion } from './tabs/leave-question.tsx'

export interface SavedFormOptions<Values extends FieldValues, Sent> {
  /** The endpoint's own, or one that extends it. */
  schema: z.ZodType<Sent, Values>
  start: NoInfer<FormStart<Values>>
  /** Others may save the same record meanwhile: when `start` changes, the form goes on from there with what was typed. */
  isShared?: boolean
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
    /** For `Form`, which shows it at the fields. */
    theirs: Theirs
  }

/** The state of a form that is saved as a whole. While it holds what isn't saved, its tab is marked as unsaved. */
export function useSavedForm<Values extends FieldValues, Sent>({
  schema,
  start,
  isShared = false,
  draft,
  save,
  onSaved,
}: SavedFormOptions<Values, Sent>): SavedForm<Values, Sent> {
  const form = useForm({
    resolver: zodResolver(schema),
    defaultValues: start as DefaultValues<Values>,
    ...(draft && { values: draft, resetOptions: { keepDefaultValues: true } }),
  })
  const isUnderWay = useRef(false)
  const [isSaving, setSaving] = useState(false)
  const leaving = useLeaveQuestion(form.formState.isDirty)
  const { theirs, beginWith } = useTheirs(form, start as Values, isShared && !isSaving)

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
    if (onSaved) return onSaved(form)
    // The service may have put it into other words, which are no stranger's.
    beginWith(typed)
    form.reset(typed)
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
  return { ...form, ...leaving, submit, isSaving, theirs }
}

/** Carries over what is typed whenever there is another `start`. */
function useTheirs<Values extends FieldValues, Sent>(
  { getValues, reset }: UseFormReturn<Values, unknown, Sent>,
  start: Values,
  isFollowing: boolean,
) {
  const known = useRef(start)
  const begunWith = useRef(start)
  const [theirs, setTheirs] = useState<Theirs>({})
  useEffect(() => {
    if (!isFollowing || isSame(start, known.current)) return
    const carried = carriedOver(begunWith.current, getValues(), start)
    known.current = start
    begunWith.current = start
    reset(start)
    reset(carried.values, { keepDefaultValues: true })
    setTheirs(carried.theirs)
  })
  const beginWith = (values: Values) => {
    begunWith.current = values
  }
  return { theirs, beginWith }
}
