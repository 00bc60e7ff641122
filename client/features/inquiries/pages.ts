/*
 * Maps route paths to pages whose code is loaded through a dynamic import.
 */
import { lazyPage } from '#client/shell/lazy-page.ts'

/** Pages that need no account. */
export const inquiriesOpenPages = { '/request': lazyPage(() => import('./request-page.tsx')) }

export const inquiriesConsoleScreens = {
  '/admin/inquiries': lazyPage(() => import('./follow-up/inquiries-page.tsx')),
}
