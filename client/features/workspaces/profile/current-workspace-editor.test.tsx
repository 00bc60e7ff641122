import { screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { defaultJurisdictionProfile, emptyOperatingProfile } from '#domain/jurisdictions/index.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { CurrentWorkspaceEditor } from './current-workspace-editor.tsx'

const company = {
  id: 'w1',
  name: '杭州禾木',
  entity_type: 'enterprise',
  legal_representative: '王芳',
  registered_capital: 10,
  jurisdiction_profile: defaultJurisdictionProfile('CN'),
  operating_profile: emptyOperatingProfile(),
} as Workspace

test('what was typed is dropped only when people say so, and else saved by itself', async () => {
  const sent = serve({
    'GET /api/policy-locations': () => json({ locations: [] }),
    'PATCH /api/workspaces/w1': () => json(company),
  })
  const { user } = openScreen(<CurrentWorkspaceEditor workspace={company} />, ['workspace:editsettings'])
  const press = (name: string) => user.click(screen.getByRole('button', { name }))
  const person = () => screen.getByRole<HTMLInputElement>('textbox', { name: /法定代表人/ })

  await press('编辑')
  expect(screen.queryByText(/^尚未填写/)).toBeNull()
  await press('取消')
  expect(person().disabled, 'nothing was typed').toBe(true)
  expect(screen.getAllByText(/^尚未填写：/)[0]?.textContent).toContain('登记机关')
  expect(screen.queryByRole('textbox', { name: /登记机关/ })).toBeNull()

  await press('编辑')
  await user.type(person(), '芳')
  await press('取消')
  await press('继续编辑')
  expect(person().value).toBe('王芳芳')
  await press('取消')
  await press('放弃更改')
  await vi.waitFor(() => expect(person().value).toBe('王芳'))
  expect(person().disabled).toBe(true)

  await press('编辑')
  await user.clear(screen.getByRole('spinbutton', { name: /注册资本/ }))
  await user.type(person(), '菲')
  await press('保存')
  await vi.waitFor(() => expect(person().disabled).toBe(true))
  expect(sent.find(({ method }) => method === 'PATCH')?.body).toEqual({
    legal_representative: '王芳菲',
    registered_capital: null,
    seen: { legal_representative: '王芳', registered_capital: 10 },
  })
})

function SharedEditor() {
  const [workspace, setWorkspace] = useState(company)
  const theirs = { ...company, legal_representative: '李雷', registered_capital: 20 }
  return (
    <>
      <button type="button" onClick={() => setWorkspace(theirs)}>
        同事保存
      </button>
      <CurrentWorkspaceEditor workspace={workspace} />
    </>
  )
}

test('shows what a colleague has saved in a field that is being typed in, and saves over nobody unasked', async () => {
  const sent = serve({
    'GET /api/policy-locations': () => json({ locations: [] }),
    'PATCH /api/workspaces/w1': () => json(company),
  })
  const { user } = openScreen(<SharedEditor />, ['workspace:editsettings'])
  await user.click(screen.getByRole('button', { name: '编辑' }))
  await user.type(screen.getByRole('textbox', { name: /法定代表人/ }), '菲')
  await user.click(screen.getByRole('button', { name: '同事保存' }))
  await screen.findByText('其他人已保存的内容：李雷')
  await user.click(screen.getByRole('button', { name: '保存' }))
  await vi.waitFor(() =>
    expect(sent.find(({ method }) => method === 'PATCH')?.body).toEqual({
      legal_representative: '王芳菲',
      seen: { legal_representative: '王芳' },
    }),
  )
})

test('completes a setup that was put off once its facts are there', async () => {
  const sent = serve({
    'GET /api/policy-locations': () => json({ locations: [] }),
    'PATCH /api/workspaces/w1': () => json(company),
  })
  const facts = { taxpayer_type: 'general', accounting_standard: 'small_business' } as const
  const nearlyThere = { ...company, ...facts, unified_social_credit_code: '91310230MA2B0XXX0X' }
  const { user } = openScreen(<CurrentWorkspaceEditor workspace={nearlyThere} />, ['workspace:editsettings'])
  await user.click(screen.getByRole('button', { name: '编辑' }))
  await user.type(screen.getByRole('textbox', { name: /法定代表人/ }), '菲')
  await user.click(screen.getByRole('button', { name: '保存' }))
  await vi.waitFor(() =>
    expect(sent.find(({ method }) => method === 'PATCH')?.body).toMatchObject({ settings: { setup_completed: true } }),
  )
})
