import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { PrinterIcon } from '@phosphor-icons/react/Printer'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useState } from 'react'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { MobileActionBar } from '#client/ui/mobile-action-bar.tsx'
import { PageControls } from '#client/ui/page-controls.tsx'
import { PageIntro } from '#client/ui/page-intro.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { Toggle, ToggleGroup, ToggleGroupItem } from '#client/ui/toggle.tsx'
import { Row, Section } from './section.tsx'

const variants = [
  ['default', '保存凭证'],
  ['secondary', '另存为模板'],
  ['outline', '导出'],
  ['ghost', '取消'],
  ['destructive', '删除'],
  ['link', '查看明细账'],
] as const

function Buttons() {
  return (
    <Section title="按钮">
      <PageIntro title="打印设置" text="凭证和账簿怎样打印">
        <Button variant="outline">
          <PrinterIcon aria-hidden />
          试印一页
        </Button>
      </PageIntro>
      <Row>
        {variants.map(([variant, label]) => (
          <Button key={variant} variant={variant}>
            {label}
          </Button>
        ))}
      </Row>
      <Row>
        <Button size="lg">
          <PlusIcon aria-hidden />
          新增凭证
        </Button>
        <Button>
          <PlusIcon aria-hidden />
          新增凭证
        </Button>
        <Button size="sm">
          <PlusIcon aria-hidden />
          新增凭证
        </Button>
        <Button size="icon" variant="outline" aria-label="打印">
          <PrinterIcon aria-hidden />
        </Button>
        <Button size="icon-sm" variant="ghost" aria-label="删除">
          <TrashIcon aria-hidden />
        </Button>
        <Button disabled>不可用</Button>
        <Button disabled variant="outline">
          <LoadingIndicator label="正在保存" />
          保存中
        </Button>
        <Button asChild variant="outline">
          <a href="#export">
            <DownloadSimpleIcon aria-hidden />
            链接按钮
          </a>
        </Button>
        <Button asChild variant="outline" disabled>
          <a href="#nowhere">不可用的链接</a>
        </Button>
      </Row>
      <MobileActionBar>
        <Button variant="outline">取消</Button>
        <Button>保存凭证</Button>
      </MobileActionBar>
    </Section>
  )
}

function Toggles() {
  return (
    <Section title="切换按钮">
      <Row>
        <ToggleGroup type="single" defaultValue="month" variant="outline" aria-label="期间">
          <ToggleGroupItem value="month">本月</ToggleGroupItem>
          <ToggleGroupItem value="quarter">本季</ToggleGroupItem>
          <ToggleGroupItem value="year">本年</ToggleGroupItem>
        </ToggleGroup>
        <Toggle defaultPressed>只看未审核</Toggle>
        <Toggle disabled>不可用</Toggle>
      </Row>
    </Section>
  )
}

function Labels() {
  return (
    <Section title="标签">
      <Row>
        <Badge>已过账</Badge>
        <Badge variant="secondary">草稿</Badge>
        <Badge variant="success">已平衡</Badge>
        <Badge variant="warning">待审核</Badge>
        <Badge variant="destructive">已逾期</Badge>
        <Badge variant="outline">小规模纳税人</Badge>
      </Row>
    </Section>
  )
}

function Pages() {
  const [page, setPage] = useState(7)
  return (
    <Section title="翻页">
      <PageControls label="凭证列表页码" page={page} pages={24} onPageChange={setPage} />
    </Section>
  )
}

const undo = { label: '撤销', onClick: () => toast('已恢复') }

function Toasts() {
  return (
    <Section title="提示消息">
      <Row>
        <Button variant="outline" onClick={() => toast('已复制凭证号')}>
          普通提示
        </Button>
        <Button
          variant="outline"
          onClick={() => toast('凭证已过账', { description: '记-2025-0032 已计入 3 月总账。', variant: 'success' })}
        >
          成功提示
        </Button>
        <Button
          variant="outline"
          onClick={() => toast('凭证已删除', { description: '30 天内可以恢复。', variant: 'warning', action: undo })}
        >
          带操作的提示
        </Button>
        <Button
          variant="outline"
          onClick={() => toast('保存失败', { description: '借贷相差 200.00，请检查分录。', variant: 'error' })}
        >
          失败提示
        </Button>
      </Row>
    </Section>
  )
}

export const Actions = () => (
  <>
    <Buttons />
    <Toggles />
    <Labels />
    <Pages />
    <Toasts />
  </>
)
