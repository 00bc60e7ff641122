/*
 * Renders the notice for two jurisdictions and checks what a reader sees: fallback wording and no
 * link for 'US', the caller's words and a working link for 'MO'.
 */
import { screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { JurisdictionFeatureNotice } from './jurisdiction-feature-notice.tsx'

it('names a place without workpapers, and offers none', () => {
  openScreen(<JurisdictionFeatureNotice jurisdiction="US" />)
  for (const text of ['United States工作区', 'United States', 'USD', '当前工作区按司法辖区展示可用功能。'])
    expect(screen.getByText(text)).toBeTruthy()
  expect(screen.queryByRole('link')).toBeNull()
})

it("keeps the way to the workpapers below a caller's own words", () => {
  openScreen(<JurisdictionFeatureNotice jurisdiction="MO" title="标题" description="说明" />)
  expect(screen.getByText('标题')).toBeTruthy()
  // queryByText gives null where getByText would throw, so absence can be asserted.
  expect(screen.queryByText(/澳门工作区使用/)).toBeNull()
  const link = screen.getByRole('link', { name: '澳门所得补充税工作底稿' })
  expect(link.getAttribute('href')).toBe('/mo-complementary-tax-workpapers')
})
