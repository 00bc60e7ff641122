import { confirmLeavingTabs } from '#client/shell/tabs/leave-work.tsx'
import { useCreateFlowState } from '../create-flow-state.ts'

/** Any screen may open the one flow, which outlives the tabs that a new company closes. */
export async function openCreateFlow(landing: string | null = null): Promise<void> {
  if (await confirmLeavingTabs()) useCreateFlowState.setState({ isOpen: true, landing })
}
