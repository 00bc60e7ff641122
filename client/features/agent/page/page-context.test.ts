import { expect, it } from 'vitest'
import { type DescribedPage, pageDescriptorFor } from './page-descriptor.ts'
import { capturePageSnapshot } from './page-snapshot.ts'

it.each<[DescribedPage, object]>([
  [{ path: '?tab=a', type: 'vouchers' }, { routeKey: 'journal_entries' }],
  [
    { path: '/somewhere', type: 'vouchers' },
    { routeKey: 'generic', pathname: '/somewhere' },
  ],
  [{ path: '/reconciliation-reports/7' }, { routeKey: 'reconciliation' }],
  [{ path: '/taxonomy' }, { routeKey: 'generic' }],
  [{ path: '/legal/contracts' }, { routeKey: 'contract' }],
  [
    { path: '/reports?period=2026-02&token=x', state: { period: '2026-01', status: 'x'.repeat(121), id: 7 } },
    { params: { period: '2026-02', id: '7' } },
  ],
  [{ path: '/accounts', selection: [1, 2, 3] }, { selection: [] }],
  [{ path: '/accounts', selection: Array.from({ length: 25 }, String) }, { selection: { length: 20 } }],
  [
    { path: '/accounts', title: '<b>科目</b>\t' },
    { title: '科目', capabilities: ['accounts.query'] },
  ],
])('describes %j as %j', (page, described) => expect(pageDescriptorFor(page)).toMatchObject(described))

it('describes nothing that it can not name', () => {
  expect([pageDescriptorFor(null), pageDescriptorFor({ type: 'unknown' })]).toEqual([null, null])
  expect(pageDescriptorFor({ path: '?x=1', type: 'vouchers' })).not.toHaveProperty('pathname')
})

const surface = (content: string, more = '') =>
  `<div data-agent-page-surface="active" data-tab-id="t" data-agent-pathname="/x" ${more}>${content}</div>`

it('reads what a person sees of the page, and nothing that was typed', () => {
  document.body.innerHTML = surface(`
    <h1>余额  表</h1><p hidden>暗</p><p class="sr-only">读</p><div style="display:none"><b>没</b></div>
    <script>1</script><textarea>密</textarea><div contenteditable="true">稿</div><p>3 元</p>
    <input type="password" aria-label="口令"><input placeholder="搜索" value="秘密"><button>  </button>
    <a href="/y">明细</a><button type="submit" aria-label="保存">存</button>`)
  const { text, controls } = capturePageSnapshot({ tabId: 't', pathname: '/x' })
  expect(text).toBe('余额 表 3 元 明细 存')
  expect(controls).toEqual([
    { role: 'input', label: '搜索' },
    { role: 'link', label: '明细' },
    { role: 'button', label: '保存', type: 'submit' },
  ])
  expect(capturePageSnapshot({ tabId: 'other' })).toMatchObject({ text: '', controls: [] })
})

it('stops at its limits, and reads the first surface when none is named', () => {
  document.body.innerHTML =
    surface('藏', 'hidden') + surface(`<button>${'长'.repeat(50)}</button>`.repeat(200)) + surface('后')
  const { text, controls } = capturePageSnapshot({})
  expect([text.length, controls.length]).toEqual([8000, 40])
})
