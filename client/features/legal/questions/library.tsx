/*
 * Shows two lists under one search and category filter: policies for the workspace's place, and
 * entries of the knowledge base. The filter state lives in the outer component and feeds both
 * queries, while the place goes to the policies alone. Each list loads and reports its state
 * separately, so one can be read while the other is still on its way. Whether the rest of the
 * policies is unfolded, or an entry open, is kept further down, and keys decide when that state
 * begins afresh.
 */
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { MapPinIcon } from '@phosphor-icons/react/MapPin'
import { useState } from 'react'
import { Link } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { Markdown } from '#client/shell/markdown.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#client/ui/collapsible.tsx'
import { OriginalLink } from '#client/ui/compliance-evidence-panel.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import {
  ComplianceCategories,
  type ComplianceCategory,
  complianceCategoryLabel,
} from '#domain/legal/questions/catalogues.ts'
import type { ApplicablePolicy, ComplianceKnowledgeItem } from '#domain/legal/questions/knowledge.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { PolicyLeadDialog } from './policy-lead-dialog.tsx'
import { useApplicablePolicies, useComplianceKnowledgeItems } from './questions.ts'

/**
 * Stands for no filter in the choice, which needs a value for it. It is turned into undefined
 * before the query is made.
 */
const all = { value: 'all', label: '全部' } as const

/** What can be read without asking: the policies of the company's place, and the entries that answers rest on. */
export function Library() {
  const { currentWorkspace } = useWorkspace()
  const [typed, setTyped] = useState('')
  const [category, setCategory] = useState<ComplianceCategory | 'all'>('all')
  // The dialog is mounted only while this is true, so each opening starts with an empty form.
  const [isProposing, setProposing] = useState(false)
  // Typed text is debounced by 250 ms to spare a request for each key, whereas a category applies
  // at once. The field itself shows the undelayed text.
  const filter = { category: category === 'all' ? undefined : category, search: useDebouncedValue(typed, 250) }
  // Takes the first that isn't empty: the policy code, then the jurisdiction of the profile, then
  // CN. The || is needed because an empty code must fall through too; ?? would keep it. Without a
  // workspace the result is CN.
  const place =
    currentWorkspace?.policy_jurisdiction_code || currentWorkspace?.jurisdiction_profile.jurisdiction || 'CN'
  const policies = useApplicablePolicies(place, filter)
  // The list may hold fewer entries than total says. The difference is then only counted below it:
  // 20 entries of 57 give a line about 37 more, to be found by narrowing the filter.
  const items = useComplianceKnowledgeItems(filter)
  return (
    <div className="grid min-w-0 gap-3">
      <div className="flex gap-2">
        <FilterSearch
          maxLength={200}
          placeholder="搜索知识库…"
          value={typed}
          onChange={setTyped}
          className="md:min-w-0"
        />
        <FilterChoice
          label="分类"
          value={category}
          onChange={setCategory}
          options={[all, ...ComplianceCategories]}
          className="@max-lg:w-auto"
        />
      </div>
      <Card>
        <CardBar title="与你所在地相关的权威政策" note={policies.data?.total ? `${policies.data.total} 项` : undefined}>
          <Button type="button" variant="outline" size="sm" onClick={() => setProposing(true)}>
            提交政策线索
          </Button>
        </CardBar>
        {currentWorkspace && <PolicyPlace workspace={currentWorkspace} />}
        <ListState
          list={policies}
          what="政策"
          loading={<LoadingLine label="正在加载属地政策…" className="px-table-cell-x py-3" />}
        >
          {({ policies: found }) =>
            found.length > 0 ? (
              <Policies key={JSON.stringify(filter)} policies={found} />
            ) : (
              <p className="px-table-cell-x py-3 text-muted-foreground text-sm">当前筛选下暂无属地政策原文</p>
            )
          }
        </ListState>
        <p className="border-t px-table-cell-x py-2 text-muted-foreground text-xs">
          仅展示全国及当前所在地层级内已发布的政府原文
        </p>
      </Card>
      <Card>
        <CardBar title="知识库" note={items.data?.total ? `${items.data.total} 项` : undefined} />
        <ListState
          list={items}
          what="知识库"
          loading={<LoadingLine label="加载中…" className="px-table-cell-x py-3" />}
        >
          {({ items: found, total }) =>
            found.length > 0 ? (
              <>
                <Entries items={found} />
                {total > found.length && (
                  <p className="border-t px-table-cell-x py-2 text-muted-foreground text-xs">
                    还有 {total - found.length} 项，请用搜索或分类查找
                  </p>
                )}
              </>
            ) : (
              <EmptyState
                variant="bare"
                icon={BookOpenIcon}
                title="暂无匹配的知识库内容"
                description="试试用上方 AI 问答直接提问"
              />
            )
          }
        </ListState>
      </Card>
      <p className="text-muted-foreground text-xs">
        以上内容由知识库整理，仅供参考，不构成法律意见。如有具体法律问题，请咨询执业律师。
      </p>
      {isProposing && <PolicyLeadDialog onClose={() => setProposing(false)} />}
    </div>
  )
}

/**
 * Says how the place was found. The Record type asks for a note for every source, so a source
 * added to the workspace type won't compile until it has one here.
 */
const placeNotes: Readonly<Record<Workspace['policy_location_source'], string>> = {
  manual: '使用你在企业设置中选择的所在地。',
  uscc: '根据统一社会信用代码中的登记机关行政区划自动识别。',
  registered_address: '根据注册地址自动识别；全国及所属省市政策会一并加载。',
  jurisdiction_profile: '根据注册地址自动识别；全国及所属省市政策会一并加载。',
}

/**
 * Tells the reader which place the policies are chosen for and where to change it. The sentence
 * with the link is left out when there is no code and the profile's jurisdiction isn't CN, as
 * these notes speak of mainland registration.
 */
function PolicyPlace({ workspace }: { workspace: Workspace }) {
  const { policy_jurisdiction_code: code, policy_location_label: label, policy_location_source: source } = workspace
  const isMainland = workspace.jurisdiction_profile.jurisdiction === 'CN'
  // Unknown means that nothing finer than the country was found and nobody chose it. An empty code
  // with source jurisdiction_profile counts as unknown; code CN with source manual doesn't, and
  // keeps the note about the chosen place.
  const isUnknown = (code || 'CN') === 'CN' && source === 'jurisdiction_profile'
  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1 border-b px-table-cell-x py-2 text-muted-foreground text-xs">
      <MapPinIcon aria-hidden className="size-3.5 shrink-0" />
      <span>政策所在地</span>
      <span className="font-medium text-foreground">{label || '全国'}</span>
      {(code || isMainland) && (
        <p className="basis-full">
          {isUnknown ? '尚未识别到省市，当前仅加载全国政策。' : placeNotes[source]}
          <Link to="/settings/workspace/general" className="focus-ring ml-1 text-primary underline">
            {isUnknown ? '完善企业地址' : '修改'}
          </Link>
        </p>
      )}
    </div>
  )
}

/**
 * A national policy has no label, and so gets no badge; the other two levels stand out by theirs.
 */
const levels = { national: undefined, province: '省级政策', city: '本地政策' }

const fewPolicies = 4

/** The newest ones; the entries below shall be in sight too. */
function Policies({ policies }: { policies: readonly ApplicablePolicy[] }) {
  // Belongs to one filter: the list is keyed by the filter as JSON, so another search or category
  // mounts it anew and folds it again. Fresh data under the same filter leaves it unfolded.
  const [hasAll, setAll] = useState(false)
  // Takes the first ones in the order received and sorts nothing. Of 6 policies 4 are shown, and
  // the button offers the remaining 2; with 4 or fewer there is no button.
  const shown = hasAll ? policies : policies.slice(0, fewPolicies)
  return (
    <>
      <ul>
        {shown.map((policy) => (
          <Policy key={policy.id} policy={policy} />
        ))}
      </ul>
      {shown.length < policies.length && (
        <Button type="button" variant="ghost" size="sm" className="m-1" onClick={() => setAll(true)}>
          显示其余 {policies.length - shown.length} 项
        </Button>
      )}
    </>
  )
}

/**
 * The publisher is the source's owner, or its name where the owner is null. The link has only an
 * icon, so its label carries the title; otherwise a screen reader would hear the same link in
 * every row.
 */
const Policy = ({ policy }: { policy: ApplicablePolicy }) => (
  <li className="flex items-center gap-2 border-b px-table-cell-x py-1.5 text-sm last:border-b-0">
    <div className="min-w-0 flex-1">
      <p className="leading-5">
        {policy.title}
        {levels[policy.match_level] && <ToneBadge className="ml-2">{levels[policy.match_level]}</ToneBadge>}
      </p>
      <p className="flex flex-wrap gap-x-3 text-muted-foreground text-xs leading-4">
        <span>发布单位：{policy.source_owner ?? policy.source_name}</span>
        {policy.source_published_at && <span>发布日期：{policy.source_published_at}</span>}
      </p>
    </div>
    <OriginalLink
      href={policy.canonical_url}
      Link={ExternalLink}
      aria-label={`查看权威原文：${policy.title}`}
      className="selection-hit-area p-1 text-muted-foreground max-md:p-3"
    />
  </li>
)

/** The best match opens, also where it stood closed in the list before. */
const Entries = ({ items: [best, ...others] }: { items: readonly ComplianceKnowledgeItem[] }) => (
  <ul className="text-sm">
    {best && <KnowledgeEntry key={`best ${best.id}`} item={best} isOpen />}
    {others.map((item) => (
      <KnowledgeEntry key={item.id} item={item} />
    ))}
  </ul>
)

const KnowledgeEntry = ({ item, isOpen = false }: { item: ComplianceKnowledgeItem; isOpen?: boolean }) => (
  <li className="border-b last:border-b-0">
    <Collapsible defaultOpen={isOpen}>
      <CollapsibleTrigger className="focus-ring -outline-offset-2 group flex w-full items-baseline gap-2 px-table-cell-x py-2 text-left hover:bg-muted/50 max-md:py-3">
        <CaretRightIcon
          aria-hidden
          className="size-3 shrink-0 text-muted-foreground transition-transform duration-micro group-data-[state=open]:rotate-90"
        />
        <span className="min-w-0 flex-1">{item.question}</span>
        <span className="shrink-0 text-muted-foreground text-xs">{complianceCategoryLabel(item.category)}</span>
      </CollapsibleTrigger>
      <CollapsibleContent className="grid gap-2 pr-table-cell-x pb-3 pl-8">
        <Markdown>{item.answer}</Markdown>
        <p className="flex flex-wrap gap-x-3 gap-y-1 text-muted-foreground text-xs">
          {item.legal_basis && <span>依据：{item.legal_basis}</span>}
          {item.effective_date && <span>生效日期：{item.effective_date}</span>}
          {item.authority_reference?.startsWith('https://') && (
            <OriginalLink href={item.authority_reference} Link={ExternalLink} className="ml-auto">
              查看权威原文
            </OriginalLink>
          )}
        </p>
      </CollapsibleContent>
    </Collapsible>
  </li>
)
