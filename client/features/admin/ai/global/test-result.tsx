import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { XCircleIcon } from '@phosphor-icons/react/XCircle'
import type { ConnectionTestResult } from '#domain/admin/ai/configurations.ts'

interface TestResultProps {
  result: ConnectionTestResult
  /** What is said of a connection that works. */
  success: string
  /** Where there is little room: the most signs of what is wrong. */
  longest?: number
}

export const TestResult = ({ result, success, longest }: TestResultProps) =>
  result.success ? (
    <span role="status" className="flex items-center gap-1 text-sm text-success">
      <CheckCircleIcon aria-hidden className="size-icon" />
      {success}
    </span>
  ) : (
    <span role="status" className="flex items-center gap-1 text-destructive text-sm">
      <XCircleIcon aria-hidden className="size-icon shrink-0" />
      {result.error?.slice(0, longest)}
    </span>
  )
