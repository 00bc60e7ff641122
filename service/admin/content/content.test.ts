/*
 * Tests what operators write for readers: help questions, guides, articles, announcements and the
 * sections of the front page. Everything goes through the HTTP routes of one shared house, with an
 * operator who holds the two content rights, and the database is asked directly only for what no
 * route shows. Announcements reach nobody until the waiting jobs are run, which these tests do by
 * hand. What one test publishes and leaves in place is still there for the next.
 */
import { describe, expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { spreadAnnouncement } from '../../notifications/index.ts'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { request, superuser } = house
const editor = await house.operator('content:read', 'content:manage')

const faq = {
  question: '怎么反结账？',
  answer: '先重新开启期间。',
  category: '期末结账',
  site_key: 'main',
  is_popular: false,
  is_published: true,
  sort_order: 2,
}
const guide = {
  title: '第一次结账',
  description: '从核对到结账。',
  category: '入门',
  site_key: 'hk',
  duration: '5分钟',
  icon: 'Book',
  url: '',
  sort_order: 1,
  is_published: true,
}
const article = {
  category: 'Tax',
  title: '税务局公告',
  summary: '',
  url: 'https://example.com/notice',
  tags: ['税务', '申报'],
  sort_order: 0,
  is_published: true,
}

// The three kinds behave alike, so one test serves them all. Each line gives the path, the names
// under which a list and a single item come back, a full body, and the name used in the log.
describe.each([
  ['/api/admin/help/faqs', 'faqs', 'faq', faq, 'help_faq'],
  ['/api/admin/help/guides', 'guides', 'guide', guide, 'help_guide'],
  ['/api/admin/doc-articles', 'articles', 'article', article, 'doc_article'],
] as const)('%s', (path, list, one, body, entityType) => {
  it('keeps what was written, changes only what is sent, and names it in the log', async () => {
    // Made first but with sort order 9, so it must be listed after the item made second, whose
    // order is 2, 1 or 0.
    const later = await request(`POST ${path}`, editor, { ...body, sort_order: 9 })
    const { id } = (await request(`POST ${path}`, editor, body)).body[one]
    house.later(1000)
    const hidden = await request(`PUT ${path}/${id}`, editor, { is_published: false })
    expect(hidden.body[one]).toMatchObject({ ...body, id, is_published: false })
    const { body: read } = await request(`GET ${path}`, editor)
    // The list has to hold just these two, so no other test may leave an item of these kinds
    // behind.
    expect(read[list]).toMatchObject([{ ...body, id, is_published: false }, { id: later.body[one].id }])
    house.later(1000)
    for (const item of read[list]) expect((await request(`DELETE ${path}/${item.id}`, editor)).status).toBe(200)
    expect((await request(`PUT ${path}/${id}`, editor, { is_published: true })).status).toBe(404)
    // Only successes are read, so the refused change above cannot stand among the three acts.
    const { rows } = await superuser.query(
      `select action, new_values from audit_logs where entity_type = $1 and entity_id = $2 and status = 'success' order by id`,
      [entityType, id],
    )
    expect(rows.map(({ action }) => action)).toEqual(['create', 'update', 'delete'])
    // The log of a change names the one field that differs, not the whole item.
    expect(rows[1].new_values).toEqual({ is_published: false })
  })
})

it.each([
  ['/api/admin/help/guides', 'javascript:alert(1)', guide],
  ['/api/admin/doc-articles', 'javascript:alert(1)//https://', article],
  ['/api/admin/doc-articles', 'example.com', article],
])('%s takes only links to web pages, not %s', async (path, url, body) => {
  expect((await request(`POST ${path}`, editor, { ...body, url })).status).toBe(422)
})

describe('announcements', () => {
  const path = '/api/admin/announcements'
  // The sentence of five characters is repeated 200 times, which makes a text of over 1,000 and
  // would show up any shortening on the way to the reader.
  const news = {
    title: '今晚维护',
    content: `22:00 起维护，${'请先保存。'.repeat(200)}`,
    type: 'maintenance',
    target: 'all',
  }
  // The clock moves a second before each one, so no two share a creation time and the newest is
  // never in doubt.
  const publish = async (more: object = {}) => {
    house.later(1000)
    return (await request(`POST ${path}`, editor, { ...news, ...more })).body.announcement
  }
  const spread = () => runJobsDue(house.service, [spreadAnnouncement])
  // The unread count comes from a route of its own, so it is checked independently of the list.
  const bell = async (reader: Caller) => {
    const { body } = await request('GET /api/notifications?limit=100', reader)
    const { count } = (await request('GET /api/notifications/unread-count', reader)).body
    return { titles: body.notifications.map(({ title }: { title: string }) => title), count, list: body.notifications }
  }

  it('reach everybody once with their whole text, however often they are switched off and on', async () => {
    const [reader, busy] = [await house.person(), await house.person()]
    // Gives this person a phone, so that the pushes meant for it can be counted at the end.
    await superuser.query(
      `insert into push_tokens (token, user_id, session_id, platform)
       select 'phone', user_id, id, 'ios' from sessions where user_id = $1`,
      [busy.id],
    )
    const { id } = await publish()
    await spread()
    const { list } = await bell(reader)
    expect(list).toMatchObject([{ type: 'announcement', ...{ title: news.title, content: news.content } }])
    // From here the two differ: one has read the news and the other has not, which decides what
    // switching it off takes away.
    await request(`PATCH /api/notifications/${list[0].id}/read`, reader)

    // Each switch is followed by a run of the jobs, without which the bells would not change.
    const set = async (is_active: boolean) => {
      expect((await request(`PATCH ${path}/${id}`, editor, { is_active })).body.announcement.is_active).toBe(is_active)
      await spread()
    }
    await set(false)
    expect(await bell(reader), 'was read').toMatchObject({ titles: [news.title], count: 0 })
    expect(await bell(busy), 'was not').toMatchObject({ titles: [], count: 0 })
    // Joins while the announcement is off, and so first hears of it when it is switched on again.
    const latecomer = await house.person()
    await set(true)
    // The reader keeps it as read and is not told twice, while it is unread for the other two.
    for (const [person, count] of [
      [reader, 0],
      [busy, 1],
      [latecomer, 1],
    ] as const)
      expect(await bell(person)).toMatchObject({ titles: [news.title], count })
    // One entry for each of the two switches.
    const { rowCount } = await superuser.query(`select from audit_logs where entity_id = $1 and action = 'update'`, [
      id,
    ])
    expect(rowCount).toBe(2)

    // Deleting works like switching off: the unread notice goes and the one already read stays.
    await request(`DELETE ${path}/${id}`, editor)
    await spread()
    expect(await bell(busy)).toMatchObject({ titles: [], count: 0 })
    expect((await bell(reader)).titles).toEqual([news.title])
    // The busy person got the notice twice, but the phone was to ring only the first time.
    const pushes = await superuser.query(`select from jobs where kind = 'push' and input ->> 'token' = 'phone'`)
    expect(pushes.rowCount, 'told on the phone').toBe(1)
  })

  it('go to those whom they are meant for', async () => {
    const owner = await house.owner()
    // The viewer belongs to the owner's workspace without owning it, and the two operators differ
    // in their rights, yet both count as admins.
    const people = {
      owner,
      viewer: await house.memberOf(owner.workspaceId, 'viewer'),
      support: await house.operator('users:read'),
      superAdmin: await house.operator(),
    }
    await publish({ title: '给所有者', target: 'workspace_owners' })
    await publish({ title: '给管理员', target: 'admins' })
    await spread()
    // A title counts only if it is both in the list of announcements and in the bell. Looking for
    // these two titles alone keeps out whatever else was published.
    const heard = async (reader: Caller) => {
      const { announcements } = (await request('GET /api/announcements', reader)).body
      const listed = announcements.map(({ title }: { title: string }) => title)
      const told = (await bell(reader)).titles
      return ['给所有者', '给管理员'].filter((title) => listed.includes(title) && told.includes(title))
    }
    expect(await heard(people.owner)).toEqual(['给所有者'])
    expect(await heard(people.viewer)).toEqual([])
    expect(await heard(people.support)).toEqual(['给管理员'])
    expect(await heard(people.superAdmin)).toEqual(['给管理员'])
  })

  it('come in pages, the newest first, by whether they are in force', async () => {
    const { id } = await publish({ title: '过期' })
    await request(`PATCH ${path}/${id}`, editor, { is_active: false })
    // Twenty fill the first page exactly, so the second page holds only what other tests left in
    // force. With the two from the test above, the total is 22 and page two has 2.
    for (let count = 0; count < 20; count++) await publish({ title: `第 ${count} 条` })
    const read = async (query: string) => (await request(`GET ${path}?${query}`, editor)).body
    const first = await read('status=active')
    expect(first.limit).toBe(20)
    expect(first.announcements[0].title).toBe('第 19 条')
    const second = await read('status=active&page=2')
    expect(second.announcements).toHaveLength(first.total - 20)
    expect(await read('status=expired')).toMatchObject({
      total: 1,
      announcements: [{ title: '过期', is_active: false }],
    })
  })
})

it('keeps each section of the front page by itself, and shows strangers what was saved', async () => {
  const published = () => request('GET /api/public/landing-page')
  const save = (body: object) => request('PUT /api/admin/landing-page', editor, body)
  expect((await published()).body).toEqual({})
  const stats = { items: [{ value: ' 80% ', label: '减少手工记账时间' }] }
  // The doubled backslash makes a backslash and an n, not a line break, and they must come back
  // just so.
  const hero = { headline: '一行\\n两行', subheadline: '', cta_primary: '开始', cta_secondary: '', trust_note: '' }
  await save({ stats })
  // Saving one section leaves the other as it was, and the answer holds both.
  expect((await save({ hero })).body).toEqual({ hero, stats })
  // Refused in turn are no section, two at once, a blank headline and a section that is not known.
  for (const body of [{}, { hero, stats }, { hero: { ...hero, headline: ' ' } }, { footer: {} }])
    expect((await save(body)).status).toBe(422)
  const page = await published()
  // None of the refused bodies has left a trace on the page.
  expect(page.body).toEqual({ hero, stats })
  expect(page.headers.get('cache-control')).toBe('public, max-age=60')
})
