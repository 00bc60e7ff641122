import type { Caller, House } from './house.ts'

/** Lets the assistant use its tools for somebody, who confirms what it proposes. */
export const assistantOf = (house: House) => ({
  async invoke(caller: Caller, tool: string, given: object) {
    return (await house.request(`POST /api/agent/tools/${tool}/invoke`, caller, { arguments: given })).body
  },

  async confirm(caller: Caller, { action_plan: plan }: { action_plan: { id: string } }) {
    return (await house.request(`POST /api/agent/action-plans/${plan.id}/confirm`, caller)).body.action_plan
  },
})
