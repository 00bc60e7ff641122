import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { useOpenRuntime } from '../runtime.ts'
import { MessageColumn } from './column/message-column.tsx'
import { useConversationAddress } from './use-conversation-address.ts'

/** The assistant's own page: all conversations, and the open one with room for what it brings. */
export default function AgentPage() {
  const isReady = useOpenRuntime()
  const isMobile = useIsMobile()
  useConversationAddress({ isReady, onNew: () => undefined })
  return (
    <div className="flex h-full min-h-0">
      <h2 className="sr-only">AI 工作台</h2>
      {!isMobile && <aside aria-label="AI 助手" className="w-64 shrink-0 border-r bg-sidebar/60" />}
      <section aria-label="会话" className="flex min-w-0 flex-1">
        <MessageColumn />
      </section>
    </div>
  )
}
