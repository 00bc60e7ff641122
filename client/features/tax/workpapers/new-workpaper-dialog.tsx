/*
 * Builds the dialog that creates a yearly workpaper from the fields, schema and starting values of
 * a WorkpaperPlace. FormDialog hands its form to a render function, which draws one input per
 * field according to its type and adds a note when the sums disagree. A field that follows a day
 * gets its own component, which rewrites its value as the day changes. Saving sends the body
 * through the place's create call and refreshes the family.
 */
import { useEffect } from 'react'
import { type UseFormReturn, useWatch } from 'react-hook-form'
import { useWrite } from '#client/core/query/use-write.ts'
import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { AmountField, ChoiceField, DayField, TextField } from '#client/ui/form-fields.tsx'
import { isDay } from '#domain/dates.ts'
import type { WorkpaperKind } from '#domain/tax/workpapers/kinds.ts'
import { sumFault } from '#domain/tax/workpapers/sums.ts'
import { type Follows, family, type TypedField, type WorkpaperPlace } from './place.ts'

interface NewWorkpaperDialogProps {
  place: WorkpaperPlace
  onClose: () => void
}

export function NewWorkpaperDialog({ place, onClose }: NewWorkpaperDialogProps) {
  const { title, description, schema, fields, start } = place.creation
  const today = useToday()
  const creation = useWrite(place.api.create, {
    action: '创建工作底稿',
    done: '工作底稿已创建',
    refreshes: [family],
  })
  return (
    <FormDialog
      title={title}
      description={description}
      schema={schema}
      start={start(today)}
      action="创建审阅底稿"
      save={(body) => creation.mutateAsync({ body })}
      onClose={onClose}
    >
      {(form) => (
        <>
          {fields.map((field) => (
            <FieldOf key={field.name} field={field} form={form} />
          ))}
          <SumNote kind={place.kind} form={form} />
        </>
      )}
    </FormDialog>
  )
}

/** Before it is saved, since no form corrects it afterwards. */
function SumNote<Sent>({ kind, form: { control } }: { kind: WorkpaperKind } & Pick<FieldOfProps<Sent>, 'form'>) {
  // Without a name, useWatch subscribes to the whole form, so the sums are checked again after
  // each edit. The fault is only displayed: nothing here stops the form from being saved.
  const fault = sumFault(kind, useWatch({ control }))
  return fault && <p className="col-span-full text-warning text-xs">{fault}</p>
}

interface FieldOfProps<Sent> {
  field: TypedField
  form: UseFormReturn<Record<string, string>, unknown, Sent>
}

function FieldOf<Sent>({ field: { name, label, type, options = [], follows }, form }: FieldOfProps<Sent>) {
  const field = { control: form.control, name, label, isRequired: true }
  // Comes before the checks of type, so a field that follows a day is drawn as a text field
  // whatever its type says.
  if (follows) return <FollowingField {...field} form={form} {...follows} />
  if (type === 'amount') return <AmountField {...field} />
  if (type === 'day') return <DayField {...field} />
  if (type === 'choice') return <ChoiceField {...field} options={options} className="col-span-full" />
  return <TextField {...field} />
}

interface FollowingFieldProps<Sent> extends Pick<FieldOfProps<Sent>, 'form'>, Follows {
  name: string
  label: string
}

function FollowingField<Sent>({ form, name, label, day, by }: FollowingFieldProps<Sent>) {
  const { control, getFieldState, resetField } = form
  const chosen = useWatch({ control, name: day })
  useEffect(() => {
    // Giving resetField a new default moves the baseline together with the value, so the field
    // stays clean and keeps following later days. Once somebody types something else it is dirty
    // and is left alone. A day that is empty or fails isDay changes nothing.
    if (chosen && isDay(chosen) && !getFieldState(name).isDirty) resetField(name, { defaultValue: by(chosen) })
  }, [chosen, name, by, getFieldState, resetField])
  return <TextField control={control} name={name} label={label} isRequired />
}
