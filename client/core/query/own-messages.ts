import { toast } from '#client/ui/toaster.tsx'
import { ownWords } from '#domain/failures.ts'

/** What a screen says of a change in its own words. */
export interface Telling<Answer, Asked = unknown> {
  done?: string | ((answer: Answer, asked: Asked) => string | undefined)
  more?: string | ((answer: Answer, asked: Asked) => string | undefined)
  /** The title of the message when it fails; below it stands the reason. */
  failed?: string
}

/** The screen's own message for a failure; the usual one follows it, except where the hook leaves all to the screen. */
export const tellFailureAs =
  (title: string | undefined, { isAll = false } = {}) =>
  (error: unknown): boolean => {
    if (title) toast(title, { variant: 'error', description: ownWords(error) })
    return title !== undefined && isAll
  }
