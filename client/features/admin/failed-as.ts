import { toast } from '#client/ui/toaster.tsx'
import { describeFailure } from '#domain/failures.ts'

/** Names what has failed in the page's own words, beside what is always said of a failed write. */
export const failedAs = (title: string) => (error: unknown) => {
  toast(title, { variant: 'error', description: describeFailure(error).text })
  return false
}
