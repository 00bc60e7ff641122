import { Slot } from 'radix-ui'
import { type ComponentProps, createContext, use, useId, useLayoutEffect, useMemo, useState } from 'react'
import {
  Controller,
  type ControllerProps,
  type FieldPath,
  type FieldValues,
  FormProvider,
  type FormProviderProps,
  useFormContext,
  useFormState,
} from 'react-hook-form'
import { cn } from './cn.ts'
import { FieldError, FieldHint, FieldName } from './field.tsx'

/** Gives a form's state, as `useForm` returns it, to the fields inside: `<Form {...form}><form …>`. */
export const Form = <Values extends FieldValues, Context, Sent>({
  theirs = {},
  ...form
}: FormProviderProps<Values, Context, Sent> & { theirs?: Readonly<Record<string, unknown>> }) => (
  <SavedByOthers value={theirs}>
    <FormProvider {...form} />
  </SavedByOthers>
)

/** By the names of the fields, where something else is typed. */
const SavedByOthers = createContext<Readonly<Record<string, unknown>>>({})

interface FormTheirsProps {
  value: unknown
  textOf?: ((value: string) => string) | undefined
}

/** What somebody else has saved in the field while it was typed in. */
export function FormTheirs({ value, textOf = String }: FormTheirsProps) {
  const theirs = use(SavedByOthers)[useFormField().name]
  if (theirs === undefined || theirs === value) return null
  return (
    <FieldHint role="status" className="max-h-40 overflow-y-auto whitespace-pre-wrap text-warning">
      其他人已保存的内容：{textOf(String(theirs ?? '')) || '（空）'}
    </FieldHint>
  )
}

const BoundName = createContext<string | null>(null)

/** Binds one field: `render` receives its value and handlers. */
export function FormField<Values extends FieldValues, Name extends FieldPath<Values>, Sent>(
  props: ControllerProps<Values, Name, Sent>,
) {
  return (
    <BoundName value={props.name}>
      <Controller {...props} />
    </BoundName>
  )
}

interface FormItemParts {
  id: string
  hasDescription: boolean
  setHasDescription: (present: boolean) => void
}
const FormItemContext = createContext<FormItemParts | null>(null)

/** Groups the label, control, description and message of one field and links them by ids. */
export function FormItem({ className, ...props }: ComponentProps<'div'>) {
  const id = useId()
  const [hasDescription, setHasDescription] = useState(false)
  const parts = useMemo(() => ({ id, hasDescription, setHasDescription }), [id, hasDescription])
  return (
    <FormItemContext value={parts}>
      <div className={cn('grid content-start gap-1.5', className)} {...props} />
    </FormItemContext>
  )
}
FormItem.displayName = 'FormItem'

function useFormField() {
  const name = use(BoundName)
  const item = use(FormItemContext)
  if (name === null || !item) throw new Error('useFormField must be used within a <FormItem> of a <FormField>')
  const { getFieldState } = useFormContext()
  const state = useFormState({ name })
  const { error } = getFieldState(name, state)
  return {
    ...item,
    name,
    error,
    controlId: `${item.id}control`,
    descriptionId: `${item.id}description`,
    messageId: `${item.id}message`,
  }
}

export const FormLabel = (props: Omit<ComponentProps<typeof FieldName>, 'htmlFor'>) => (
  <FieldName htmlFor={useFormField().controlId} {...props} />
)
FormLabel.displayName = 'FormLabel'

/** Hands the ids and the validity to its single child, the field's control. */
export function FormControl(props: ComponentProps<typeof Slot.Root>) {
  const { controlId, descriptionId, messageId, hasDescription, error } = useFormField()
  const describedBy = [hasDescription && descriptionId, error && messageId].filter(Boolean).join(' ')
  return (
    <Slot.Root id={controlId} aria-describedby={describedBy || undefined} aria-invalid={Boolean(error)} {...props} />
  )
}

export function FormDescription(props: ComponentProps<'p'>) {
  const { descriptionId, setHasDescription } = useFormField()
  useLayoutEffect(() => {
    setHasDescription(true)
    return () => setHasDescription(false)
  }, [setHasDescription])
  return <FieldHint id={descriptionId} {...props} />
}
FormDescription.displayName = 'FormDescription'

/** The field's validation message; nothing while the field is valid. */
export function FormMessage({ children, ...props }: ComponentProps<'p'>) {
  const { error, messageId } = useFormField()
  const message = error ? (error.message ?? error.root?.message) : children
  if (!message) return null
  return (
    <FieldError id={messageId} {...props}>
      {message}
    </FieldError>
  )
}
FormMessage.displayName = 'FormMessage'
