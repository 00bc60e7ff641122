/*
 * Maps the agent's route to a screen whose module is loaded by a dynamic import.
 */
import { lazyPage } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { agentPages } from '#domain/agent/pages.ts'

export const agentScreens = {
  '/agent': lazyPage(() => import('./workspace/agent-page.tsx')),
} satisfies Screens<typeof agentPages>
