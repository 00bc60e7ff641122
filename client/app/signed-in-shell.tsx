import { AgentRuntimeProvider, PageAssistant } from '#client/features/agent/index.ts'
import { AppShell } from '#client/shell/app-shell.tsx'

/** Everything behind the sign-in, in a module of its own. */
const SignedInShell = ({ isLost }: { isLost: boolean }) => (
  <AgentRuntimeProvider>
    <AppShell assistant={<PageAssistant />} isLost={isLost} />
  </AgentRuntimeProvider>
)

export default SignedInShell
