/*
 * Renders the link to the terms in a real DOM, presses it and checks where the text appears: in a
 * dialog on a phone, in a new tab elsewhere. The screen size, window.open and fetch are replaced
 * by stubs.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, expect, test, vi } from 'vitest'
import { LegalDocumentLink } from './legal-document-link.tsx'

let root: Root
afterEach(() => root.unmount())

/**
 * Waits until a link or button with exactly this text exists, since rendering and loading finish
 * later than the call that starts them.
 */
async function press(name: string) {
  const named = () => [...document.querySelectorAll<HTMLElement>('a, button')].find((one) => one.textContent === name)
  await vi.waitFor(() => expect(named()).toBeDefined())
  named()?.click()
}

async function readTerms(isPhone: boolean) {
  // Must be in place before the render, which asks for the screen size.
  vi.stubGlobal('matchMedia', () => ({ matches: isPhone, addEventListener() {}, removeEventListener() {} }))
  vi.stubGlobal('open', vi.fn())
  root = createRoot(document.body.appendChild(document.createElement('div')))
  root.render(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
      <LegalDocumentLink document="terms" />
    </QueryClientProvider>,
  )
  await press('《用户服务协议》')
}

test('on a phone the terms open over the form, without links that lead away from it', async () => {
  // Served in order: the first request fails and brings up the retry button, the second delivers
  // the text. The client's own retries are off, or they would use up the second answer before the
  // press.
  const answers = [new Response('', { status: 503 }), new Response('# 条款\n\n[隐私](/)')]
  vi.stubGlobal('fetch', async () => answers.shift())
  await readTerms(true)
  await press('重试')
  await vi.waitFor(() => expect(document.querySelector('article')?.textContent).toMatch(/条款\s*隐私/))
  expect(document.querySelector('article a')).toBeNull()
  expect(open).not.toHaveBeenCalled()
})

test('elsewhere the terms open in a tab of their own', async () => {
  await readTerms(false)
  expect(open).toHaveBeenCalledWith(expect.stringContaining('/legal/terms.html'), '_blank', expect.anything())
})
