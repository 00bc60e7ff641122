import type { ReactNode } from 'react'
import type { FieldValues } from 'react-hook-form'
import type { z } from 'zod'
import { type SavedForm, useSavedForm } from '#client/shell/use-saved-form.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Form } from '#client/ui/form.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { FormStart } from '#domain/inputs.ts'

export interface LandingCardProps<Section> {
  /** As it is stored; without one the card begins with its own. */
  section: Section | undefined
  /** Fails only after telling the user. */
  save: (section: Section) => Promise<unknown>
  /** One part of the page is saved at a time. */
  isSaving: boolean
}

interface FrameProps<Values extends FieldValues, Section> extends LandingCardProps<Section> {
  title: string
  description: string
  schema: z.ZodType<Section, Values>
  startOf: (section: Section | undefined) => FormStart<Values>
  /** Whether there is all that the front page needs. */
  isReady?: (values: Values) => boolean
  action: string
  children: (form: SavedForm<Values, Section>) => ReactNode
}

/** One part of the front page, with its own form and button. */
export function LandingCard<Values extends FieldValues, Section>({
  section,
  save,
  isSaving,
  title,
  description,
  schema,
  startOf,
  isReady = () => true,
  action,
  children,
}: FrameProps<Values, Section>) {
  const form = useSavedForm({ schema, start: startOf(section), isShared: true, save })
  return (
    <Card>
      <CardBar title={title} note={description} />
      <Form {...form}>
        <form noValidate onSubmit={form.submit} className="grid gap-4 px-table-cell-x py-card">
          {children(form)}
          <Button
            type="submit"
            // Four of them stand on the page: the one that has something to save stands out.
            variant={form.formState.isDirty ? 'default' : 'outline'}
            className="justify-self-start"
            disabled={isSaving || !isReady(form.watch())}
          >
            {isSaving && <LoadingIndicator label="正在保存" />}
            {action}
          </Button>
        </form>
      </Form>
      {form.question}
    </Card>
  )
}

export const isFilled = (...texts: string[]): boolean => texts.every((text) => text.trim() !== '')
