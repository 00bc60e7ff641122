/*
 * Defers loading the workspace selection page through a dynamic import.
 */
import { lazyPage } from '#client/shell/lazy-page.ts'

export const workspaceChoice = lazyPage(() => import('./select-page.tsx'))
