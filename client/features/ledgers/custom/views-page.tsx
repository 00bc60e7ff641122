import { BookBookmarkIcon } from '@phosphor-icons/react/BookBookmark'
import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { useState } from 'react'
import { useNavigate, useParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useTabTitle } from '#client/shell/tabs/tab-context.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { BackArrow } from '#client/ui/back-arrow.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterBar, FilterChoice } from '#client/ui/filter-bar.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { LoadingSkeleton } from '#client/ui/skeleton.tsx'
import type { CustomLedgerView } from '#domain/ledgers/custom/api.ts'
import { rangeText, wholeYearOf } from '#domain/ledgers/custom/definition.ts'
import { AddToDashboardButton } from './add-to-dashboard-button.tsx'
import { type CategoryId, CustomLedgerCategories, categoryFor, categoryLabel, statusLabel } from './categories.ts'
import { CustomLedgerContextEntry } from './context-entry.tsx'
import { addressOf, useCustomLedgerDashboardViews, useMayManageLedgers } from './custom-ledgers.ts'
import { CustomLedger } from './preview-panel.tsx'

const Loading = () => <LoadingSkeleton variant="card" count={2} label="正在加载个性账本" />

/** All saved custom ledgers, or one of them over the books as they are now. */
export default function CustomLedgerViewsPage() {
  const { id } = useParams()
  const list = useCustomLedgerDashboardViews()
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <PageHead id={id} />
      <ListState list={list} what="个性账本" failure="无法加载个性账本" loading={<Loading />}>
        {(views) => {
          if (id === undefined) return <Views views={views} />
          const view = views.find((one) => one.id === id)
          if (view) return <CustomLedgerFinalView key={id} view={view} />
          // One that was made a moment ago may not be in the list yet.
          return list.isFetching ? <Loading /> : <NotFound />
        }}
      </ListState>
    </PageContainer>
  )
}

const NotFound = () => (
  <Alert>
    <AlertTitle>没有找到这个账本</AlertTitle>
    <AlertDescription>它可能已归档，或当前工作区没有查看权限。</AlertDescription>
  </Alert>
)

/** The bar above names the page, so this is for those who don't see it. */
const PageHead = ({ id }: { id: string | undefined }) => (
  <header className="sr-only">
    <p>账簿报表</p>
    <h2>{id ? '查看个性账本' : '个性账本'}</h2>
    <p>创建完成后的个性账本都会保存在这里。按分类打开查看，也可以一键加入首页仪表盘。</p>
  </header>
)

function NewLedger({ isMain = false }) {
  const { from, to } = wholeYearOf(useToday())
  return (
    <CustomLedgerContextEntry
      startDate={from}
      endDate={to}
      triggerLabel="新建个性账本"
      triggerVariant={isMain ? 'default' : 'outline'}
    />
  )
}

function Views({ views }: { views: readonly CustomLedgerView[] }) {
  const navigate = useNavigate()
  const mayManage = useMayManageLedgers()
  const [category, setCategory] = useState<CategoryId>('all')
  const shown = views.filter((view) => category === 'all' || categoryFor(view) === category)
  return (
    <div className="@container grid grid-cols-1 gap-3">
      <FilterBar
        actions={
          <>
            <Button
              type="button"
              variant="outline"
              disabled={!mayManage}
              onClick={() => void navigate('/custom-ledgers/new?mode=blank')}
            >
              从空白配置
            </Button>
            <NewLedger isMain />
          </>
        }
      >
        <FilterChoice label="账本分类" value={category} options={CustomLedgerCategories} onChange={setCategory} />
      </FilterBar>
      {shown.length === 0 ? (
        <Card>
          <EmptyState
            variant="bare"
            icon={BookBookmarkIcon}
            title="还没有这个分类的个性账本"
            description="点击“新建个性账本”，选择模板并确认后，新视图会自动出现在这里。"
          >
            <NewLedger />
          </EmptyState>
        </Card>
      ) : (
        <div className="grid grid-cols-1 gap-3 @2xl:grid-cols-2 @5xl:grid-cols-3">
          {shown.map((view) => (
            <CustomLedgerViewCard key={view.id} view={view} />
          ))}
        </div>
      )}
    </div>
  )
}

const Badges = ({ view }: { view: CustomLedgerView }) => (
  <div className="flex flex-wrap gap-1.5">
    <ToneBadge>{categoryLabel(view)}</ToneBadge>
    <ToneBadge>{statusLabel(view)}</ToneBadge>
  </div>
)

export function CustomLedgerViewCard({ view }: { view: CustomLedgerView }) {
  const navigate = useNavigate()
  const mayManage = useMayManageLedgers()
  const { id, name, latest_version: version, latest_definition: definition } = view
  return (
    <Card className="flex flex-col gap-3 p-card">
      <Badges view={view} />
      <div className="grid flex-1 content-start gap-1 text-muted-foreground text-sm">
        <h2 className="break-words font-semibold text-base text-foreground">{name}</h2>
        <p className="tabular-nums">数据范围：{definition ? rangeText(definition) : '当前工作区全部期间'}</p>
        <p>{version ? `当前保存版本：第 ${version} 版` : '正在读取已保存版本'}</p>
      </div>
      <footer className="flex flex-wrap gap-2">
        <Button type="button" size="sm" variant="outline" onClick={() => void navigate(addressOf(id))}>
          查看账本
        </Button>
        <Button
          type="button"
          size="sm"
          variant="outline"
          disabled={!mayManage}
          onClick={() => void navigate(`${addressOf(id)}/edit`)}
        >
          编辑
        </Button>
        <AddToDashboardButton viewId={id} size="sm" />
      </footer>
    </Card>
  )
}

export function CustomLedgerFinalView({ view }: { view: CustomLedgerView }) {
  const navigate = useNavigate()
  const mayManage = useMayManageLedgers()
  const { id, name, latest_definition: definition } = view
  useTabTitle(name)
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <BackArrow label="返回个性账本列表" className="ml-0" onClick={() => void navigate(addressOf(undefined))} />
        <h2 className="min-w-0 break-words font-semibold text-base">{name}</h2>
        <Badges view={view} />
        <div className="ml-auto flex flex-wrap gap-2">
          <AddToDashboardButton viewId={id} />
          <Button type="button" disabled={!mayManage} onClick={() => void navigate(`${addressOf(id)}/edit`)}>
            <PencilSimpleIcon aria-hidden />
            编辑这个账本
          </Button>
        </div>
      </div>
      {definition ? (
        <Card className="grid gap-3 p-card">
          <CustomLedger definition={definition} />
          <p className="text-muted-foreground text-xs">这是该账本的最终查看页；数据范围为 {rangeText(definition)}。</p>
        </Card>
      ) : (
        <Alert variant="destructive">
          <AlertTitle>暂时无法查看账本</AlertTitle>
          <AlertDescription>这个账本还没有可读取的已保存定义。</AlertDescription>
        </Alert>
      )}
    </>
  )
}
