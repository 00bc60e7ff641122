/*
 * Checks the skill catalogue on screen against a fake service: switching, pinning, refusal,
 * permissions, opening a skill and searching while the service is down. Most tests start with
 * open, which serves one skill and records the requests. They then press what a person would press
 * and compare the texts shown and the bodies sent.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { AgentSkillCatalog } from './agent-skill-catalog.tsx'

const id = 'tax-filing-generic'
const name = '通用税务申报更正'
const everything = ['ai:view', 'ai:use']

/**
 * The fake service remembers the preference, so the read that follows a successful write returns
 * what was just stored. With refuses set, the write answers 400 and the stored preference stays as
 * it was.
 */
function open(permissions = everything, refuses = false) {
  let preference = { pinned: true, disabled: false }
  const sent = serve({
    'GET /api/agent/skills': () =>
      json({
        skills: [
          { skill: { id }, preference, availability: { state: preference.disabled ? 'disabled' : 'catalog_only' } },
        ],
      }),
    [`PUT /api/agent/skills/${id}/preference`]: ({ body }) => {
      if (refuses) return json({ code: 'NO', message: '不可用' }, 400)
      preference = body as typeof preference
      return json({ preference })
    },
  })
  const onOpen = vi.fn()
  // The bodies of the writes alone, in the order sent; reads are left out.
  const wishes = () => sent.filter(({ method }) => method === 'PUT').map(({ body }) => body)
  return { ...openScreen(<AgentSkillCatalog onOpen={onOpen} />, permissions), sent, onOpen, wishes }
}
/**
 * Looks the card up afresh on each call, so a test never holds on to an element from an earlier
 * render.
 */
const card = (title = name) => within(screen.getByRole('article', { name: title }))
/**
 * Covers both ways in which a control can be marked as disabled, the native state and the ARIA
 * attribute.
 */
const isUsable = (element: HTMLElement) => !element.matches(':disabled, [aria-disabled=true]')
/** Until then a further press counts as a double click. */
const isSettled = () => waitFor(() => expect(isUsable(card().getByRole('switch'))).toBe(true))

it('switches and pins a skill that runs, and says that it has', async () => {
  const { user, wishes } = open()
  await card().findByText('仅目录')
  await user.click(card().getByRole('switch', { name: `启用 ${name}`, checked: true }))
  await screen.findByText(`已停用「${name}」，更改会在下一次 Agent 运行时生效。`)
  card().getByText('已停用')
  await isSettled()
  await user.click(card().getByRole('button', { name: '设为常用' }))
  await screen.findByText(`已把「${name}」设为常用。更改会在下一次 Agent 运行时生效。`)
  card().getByRole('switch', { checked: true })
  await isSettled()
  // The skill starts out pinned. Switching it off also drops the pin, and pinning it afterwards
  // switches it on again, which is why the switch is checked before the second wait.
  expect(wishes()).toEqual([
    { pinned: false, disabled: true },
    { pinned: true, disabled: false },
  ])
})

it('keeps what stood when the service refuses', async () => {
  const { user, sent } = open(everything, true)
  await user.click(await card().findByRole('button', { name: '取消常用' }))
  expect((await screen.findByRole('alert')).textContent).toBe('设置没有保存，请稍后重试。')
  card().getByRole('button', { name: '取消常用' })
  // The single read is the one made on opening: a refused write throws before the refresh is
  // reached.
  expect(pathsOf(sent).filter((path) => path.startsWith('GET'))).toHaveLength(1)
})

it('lets nobody switch what does not run here, nor anything without the right to use the assistant', async () => {
  const { unmount } = open()
  await card().findByText('仅目录')
  const usable = screen.getAllByRole('switch').filter(isUsable)
  // Three switches are usable although the service returned one skill. What counts is that the
  // catalogue marks a skill as run, not that the service has an entry for it.
  expect(usable.map((element) => element.getAttribute('aria-label'))).toEqual([
    '启用 发票—流水—凭证勾稽',
    `启用 ${name}`,
    '启用 法务案件收案梳理',
  ])
  expect(card('算法备案草稿助手').queryByRole('button', { name: '设为常用' })).toBeNull()
  unmount()
  open(['ai:view'])
  await card().findByText('仅目录')
  expect(screen.getAllByRole('switch').filter(isUsable)).toEqual([])
  expect(screen.queryByRole('button', { name: '取消常用' })).toBeNull()
})

it('leads to where a skill is of use', async () => {
  const { user, onOpen } = open()
  // The first skill has a route of its own, the second falls back to the assistant.
  for (const [title, path] of [
    [name, '/tax-filing-forms'],
    ['需求规格定义', '/agent'],
  ]) {
    await user.click(card(title).getByRole('button', { name: title }))
    await user.click(screen.getByRole('button', { name: '在 AI 助手中使用' }))
    expect(onOpen).toHaveBeenLastCalledWith(path)
    expect(screen.queryByRole('dialog')).toBeNull()
  }
})

it('can be searched while nobody knows what is switched on', async () => {
  let isDown = true
  serve({
    'GET /api/agent/skills': () => (isDown ? json({ code: 'NO', message: '不可用' }, 400) : json({ skills: [] })),
  })
  const { user } = openScreen(<AgentSkillCatalog onOpen={() => undefined} />, everything)
  await screen.findByText('暂时无法读取工作区启用状态，目录仍可浏览。')
  await user.type(screen.getByRole('searchbox', { name: '搜索 Skill' }), 'cac')
  expect(screen.getAllByRole('article')).toHaveLength(1)
  // The search text stays in place, so the category narrows the single match down to none.
  await user.click(screen.getByRole('button', { name: '内容与增长交付' }))
  screen.getByText('没有匹配的 Skill，换个关键词或分类试试。')
  isDown = false
  await user.click(screen.getByRole('button', { name: '重试' }))
  // The count is announced only once the error is gone. It is still 0 because of the search and
  // the category, not because the service returned an empty list.
  await screen.findByText('0 个匹配')
})
