import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { Slot } from 'radix-ui'
import { type ComponentProps, type ReactNode, useId } from 'react'
import { cn } from './cn.ts'
import { heard } from './heard.ts'
import { Label } from './label.tsx'

export interface FieldTexts {
  label: string
  isRequired?: boolean
  isOptional?: boolean
  /** Stands below the control all the time. */
  hint?: ReactNode
  /** A `HelpTip` beside the name, for what most people know. */
  help?: ReactNode
  className?: string
}

/** In the language of the name: companies abroad have English names in Chinese forms too. */
const optionalIn = (label: string) => (/\p{Script=Han}/u.test(label) ? '可选' : 'optional')

type FieldNameProps = Pick<FieldTexts, 'label' | 'isRequired' | 'isOptional' | 'help'> & { htmlFor?: string }

/** The one way in which a field is named and marked as required. */
export function FieldName({ label, isRequired = false, isOptional = false, help, htmlFor }: FieldNameProps) {
  const name = (
    <Label htmlFor={htmlFor}>
      {label}
      {isRequired && (
        <span className="text-destructive">
          <span aria-hidden> *</span>
          <span className="sr-only">{heard('必填', 'required')}</span>
        </span>
      )}
      {isOptional && <span className="font-normal text-muted-foreground text-xs"> ({optionalIn(label)})</span>}
    </Label>
  )
  if (!help) return name
  return (
    <div className="flex items-center gap-1">
      {name}
      {help}
    </div>
  )
}

export const FieldHint = ({ className, ...props }: ComponentProps<'p'>) => (
  <p className={cn('text-muted-foreground text-xs', className)} {...props} />
)

/** Nothing while there is nothing to say. */
export const FieldError = ({ className, children, ...props }: ComponentProps<'p'>) =>
  children ? (
    <p className={cn('flex items-start gap-1 text-destructive text-xs', className)} {...props}>
      <WarningCircleIcon aria-hidden className="mt-0.5 size-3.5 shrink-0" />
      {children}
    </p>
  ) : null

/** Where a field's error stands whose control has an id of its own. */
export const errorIdOf = (controlId: string): string => `${controlId}-error`

interface FieldProps extends FieldTexts {
  /** The id of the control inside; without it the single child is the control and gets one. */
  htmlFor?: string
  error?: string
  children: ReactNode
}

/** A control under its name, with what is wrong with it. The fields of `form-fields.tsx` do this for whole forms. */
export function Field({ htmlFor, hint, error, className, children, ...texts }: FieldProps) {
  const id = useId()
  const [controlId, hintId, errorId] = [
    htmlFor ?? `${id}control`,
    `${id}hint`,
    htmlFor ? errorIdOf(htmlFor) : `${id}error`,
  ]
  const describedBy = [hint && hintId, error && errorId].filter(Boolean).join(' ')
  return (
    <div className={cn('grid min-w-0 content-start gap-1.5', className)}>
      <FieldName {...texts} htmlFor={controlId} />
      {htmlFor ? (
        children
      ) : (
        <Slot.Root id={controlId} aria-describedby={describedBy || undefined} aria-invalid={error ? true : undefined}>
          {children}
        </Slot.Root>
      )}
      <FieldError id={errorId}>{error}</FieldError>
      {hint && <FieldHint id={hintId}>{hint}</FieldHint>}
    </div>
  )
}
