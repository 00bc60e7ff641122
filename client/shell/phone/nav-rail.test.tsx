import { screen, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { permissionsOfRole } from '#domain/permissions.ts'
import { providePages } from '../pages.ts'
import MobileNavRail from './nav-rail.tsx'

const paths = ['/dashboard', '/agent', '/more', '/bookkeeping', '/journal-entries', '/expense-claims', '/settings']

it('has the hub first in its group, leaves out what is closed, and leads out to the help', () => {
  const page = { Page: () => null, load: async () => undefined }
  providePages(Object.fromEntries(paths.map((path) => [path, page])))
  openScreen(<MobileNavRail />, permissionsOfRole('owner'))
  const rail = within(screen.getByRole('navigation', { name: '主导航' }))
  const links = rail.getAllByRole<HTMLAnchorElement>('link')
  const names = ['经营概览', 'AI 助手', '更多', '账务中心', '凭证管理', '费控报销', '设置', '帮助中心']
  expect(links.map(({ textContent }) => textContent)).toEqual(names)
  expect(links.at(-1)?.href).toMatch(/reference\/faq/)
})
