/*
 * Shows the permissions a tool asks for, one page of groups at a time. The scopes are grouped and
 * cut into pages again on each render, and the one piece of state is the page that was asked for,
 * kept zero-based. That number is limited to the pages that exist before it picks the groups, the
 * heading line and the list below it.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { useState } from 'react'
import { Badge } from '#client/ui/badge.tsx'
import { PageControls } from '#client/ui/page-controls.tsx'
import { describeScope, paginateScopeGroups } from '#domain/account/scope-texts.ts'

const pageSize = 8
/**
 * Serves both as the id of the list and as the target of the page links, so the two can't drift
 * apart.
 */
const listId = 'authorized-scopes'

/** What the tool may do, page by page, so that nobody waves through a wall of text. */
export function ScopeReview({ scopes }: { scopes: readonly string[] }) {
  const [wanted, setWanted] = useState(0)
  const pages = paginateScopeGroups(scopes, pageSize)
  // The scopes can change while a later page is open. With wanted at 3 and two pages left, this
  // gives 1, the last page. With no pages it gives -1, so the groups fall back to an empty list
  // and the heading counts 0 / 0.
  const index = Math.min(wanted, pages.length - 1)
  const groups = pages[index] ?? []
  // An empty page gives an empty string, which also drops the separator dot in the line that shows
  // it.
  const labels = groups.map(({ label }) => label).join('、')
  return (
    <section className="grid gap-3">
      <div className="flex items-start justify-between gap-3">
        <div>
          <h3 className="font-medium">本次授权范围</h3>
          <p className="text-muted-foreground text-sm">逐页核对以下权限；所有页面确认后，仍只会在最后提交一次授权。</p>
        </div>
        <Badge variant="secondary" className="shrink-0">
          {scopes.length} 项权限
        </Badge>
      </div>
      <p className="text-muted-foreground text-sm">
        第 {index + 1} / {pages.length} 页{labels && ` · ${labels}`}
      </p>
      <div id={listId} className="grid gap-4 rounded-card border p-4">
        {groups.length === 0 && <p className="text-muted-foreground text-sm">本页暂无待审权限</p>}
        {groups.map(({ category, label, scopes: members }) => (
          <div key={category} className="grid gap-2">
            <h4 className="flex justify-between font-medium text-sm">
              {label}
              <span className="font-normal text-muted-foreground">{members.length} 项</span>
            </h4>
            <ul className="grid gap-2">
              {members.map((code) => {
                const { title, description } = describeScope(code)
                return (
                  <li key={code} className="flex gap-2 text-sm">
                    <CheckIcon aria-hidden className="mt-0.5 size-icon shrink-0 text-success" />
                    <span>
                      <span className="block">{title}</span>
                      <span className="block text-muted-foreground">{description}</span>
                    </span>
                  </li>
                )
              })}
            </ul>
          </div>
        ))}
      </div>
      {pages.length > 1 && (
        <PageControls
          label="授权范围页码"
          page={index + 1}
          pages={pages.length}
          onPageChange={(page) => setWanted(page - 1)}
          hrefFor={() => `#${listId}`}
        />
      )}
    </section>
  )
}
