import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { ChoiceTiles } from '#client/ui/choice-tiles.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { FullPanel } from '#client/ui/full-panel.tsx'
import { ListBesideDetail } from '#client/ui/list-beside-detail.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { PageFoot } from '#client/ui/page-foot.tsx'
import { PagePlace } from '#client/ui/page-place.tsx'
import { PullToRefresh } from '#client/ui/pull-to-refresh.tsx'
import { Row, Section } from './section.tsx'

const states = [
  { value: 'all', label: '全部' },
  { value: 'draft', label: '草稿' },
  { value: 'posted', label: '已过账' },
]
const categories = [
  { value: 'travel', label: '差旅费' },
  { value: 'meal', label: '餐饮费' },
  { value: 'office', label: '办公费' },
]
const vouchers = ['支付快递运费', '购买办公用品', '收到扬州晴川茶具货款']

/** What the screens of phones and tablets are made of. */
export function Phone() {
  const [state, setState] = useState('all')
  const [category, setCategory] = useState('travel')
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <Section title="筛选与选择">
        <FilterTabs isStrip label="凭证状态" value={state} options={states} onChange={setState} />
        <ChoiceTiles label="费用类别" value={category} options={categories} onChange={setCategory} />
      </Section>
      <Section title="列表与详情">
        <PagePlace className="h-60 border">
          <Vouchers />
        </PagePlace>
      </Section>
      <Section title="全屏面板与页脚">
        <Row>
          <Button onClick={() => setOpen(true)}>添加费用</Button>
        </Row>
        {isOpen && (
          <FullPanel title="添加费用" buttons={<Button>保存</Button>} onClose={() => setOpen(false)}>
            <p>面板盖住整个页面，返回键先关闭它。</p>
          </FullPanel>
        )}
        <div className="h-48 overflow-y-auto border">
          <PageContainer className="flex min-h-full flex-col">
            <p>最后一行总在按钮上方。</p>
            <PageFoot summary={<p>合计 ¥1,147.54</p>}>
              <Button variant="outline">拒绝</Button>
              <Button>审核通过</Button>
            </PageFoot>
          </PageContainer>
        </div>
      </Section>
    </>
  )
}

function Vouchers() {
  const [open, setOpen] = useState<string | null>(null)
  const [refreshed, setRefreshed] = useState(0)
  const list = (
    <PullToRefresh onRefresh={async () => setRefreshed(refreshed + 1)}>
      <Card className="m-3">
        <ul className="divide-y">
          {vouchers.map((voucher) => (
            <li key={voucher}>
              <button type="button" className="focus-ring h-12 w-full px-3 text-left" onClick={() => setOpen(voucher)}>
                {voucher}
              </button>
            </li>
          ))}
        </ul>
      </Card>
    </PullToRefresh>
  )
  const detail = open && (
    <div className="grid justify-items-start gap-3 p-3">
      <p>{open}</p>
      <Button variant="outline" onClick={() => setOpen(null)}>
        返回列表
      </Button>
    </div>
  )
  return <ListBesideDetail list={list} detail={detail} hint={['选择一张凭证', '在左侧点按即可查看']} />
}
