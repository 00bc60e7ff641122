/*
 * Lays the conversation and the library side by side once the container is wide enough, and leaves
 * the library alone in one column for those without 'ai:use'.
 */
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { cn } from '#client/ui/cn.ts'
import { Conversation } from './conversation.tsx'
import { Library } from './library.tsx'

/** Questions of law: asked of the assistant, or looked up. */
export function BusinessComplianceTab() {
  const mayAsk = usePermissions().hasPermission('ai:use')
  return (
    <div className="@container">
      <div className={cn('grid grid-cols-1 items-start gap-3', mayAsk && '@5xl:grid-cols-[minmax(0,1fr)_27rem]')}>
        {mayAsk && <Conversation />}
        <Library />
      </div>
    </div>
  )
}
