import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { Composer } from '../panel/composer.tsx'
import { Messages } from '../panel/messages.tsx'
import { useOpenRuntime } from '../runtime.ts'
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
      <section aria-label="会话" className="flex min-w-0 flex-1 flex-col">
        <Messages />
        <Composer page={null} isReady={isReady} />
      </section>
    </div>
  )
}
