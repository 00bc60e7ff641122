/*
 * Shows the findings of a contract review in up to three cards: a count for each risk level, the
 * risks themselves and the clauses that the contract lacks. The risks are sorted by filtering them
 * once per level, so nothing is changed in the list passed in. Red and yellow risks are open to
 * view, while green ones wait in a closed section. Without risks or missing clauses their cards
 * are left out, but the counts stay and show zeros.
 */
import type { ReactNode } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ReviewClauseTypeLabels, type RiskLevel, RiskLevelLabels } from '#domain/legal/review/catalogues.ts'
import type { MissingClause, RiskItem } from '#domain/legal/review/records.ts'
import { keysOf, labelOf } from '#domain/options.ts'

/**
 * Risk looks up the colour of its badge here by level, so a new level needs an entry here as well
 * as a label.
 */
const tones = { red: 'destructive', yellow: 'warning', green: 'success' } as const

interface ContractReviewDetailsProps {
  risks: readonly RiskItem[]
  /**
   * Each clause type may occur only once, because the type serves as the React key of its row. An
   * importance other than 'high' is shown as a mere suggestion.
   */
  missingClauses: readonly MissingClause[]
}

/** All that the review of a contract has found, the gravest first. */
export function ContractReviewDetails({ risks, missingClauses }: ContractReviewDetailsProps) {
  // Keeps the given order within a level. Risks that come as green, yellow 1, red, yellow 2 are
  // listed as red, yellow 1, yellow 2, with the green one in the closed section and counts of 1, 2
  // and 1.
  const ofLevel = (level: RiskLevel) => risks.filter((risk) => risk.level === level)
  return (
    <div className="grid grid-cols-1 gap-3 text-sm">
      <Part title="风险统计">
        <dl className="grid grid-cols-3 py-2.5 text-center">
          {keysOf(RiskLevelLabels).map((level) => (
            <div key={level} className="flex flex-col-reverse">
              <dt className="text-muted-foreground text-xs">{RiskLevelLabels[level]}</dt>
              <dd className="font-semibold text-lg tabular-nums">{ofLevel(level).length}</dd>
            </div>
          ))}
        </dl>
      </Part>
      {risks.length > 0 && (
        <Part title="风险详情">
          <Risks risks={[...ofLevel('red'), ...ofLevel('yellow')]} />
          {ofLevel('green').length > 0 && (
            <details>
              <summary className="focus-ring -outline-offset-2 cursor-pointer px-table-cell-x py-2 text-muted-foreground text-xs hover:bg-muted/50">
                正常条款（{ofLevel('green').length} 项）
              </summary>
              <Risks risks={ofLevel('green')} />
            </details>
          )}
        </Part>
      )}
      {missingClauses.length > 0 && (
        <Part title="缺失条款">
          <ul>
            {missingClauses.map(({ clause_type: type, importance, reason }) => (
              <Item key={type}>
                <p className="flex items-center gap-2 font-medium">
                  {clauseOf(type)}
                  <ToneBadge tone={importance === 'high' ? 'destructive' : 'neutral'}>
                    {importance === 'high' ? '重要' : '建议'}
                  </ToneBadge>
                </p>
                <p>原因：{reason}</p>
              </Item>
            ))}
          </ul>
        </Part>
      )}
    </div>
  )
}

/**
 * Keyed by place, as several risks may share a clause type. This holds only while the list is
 * neither reordered nor added to.
 */
const Risks = ({ risks }: Pick<ContractReviewDetailsProps, 'risks'>) => (
  <ul>
    {risks.map((risk, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a finished review keeps its items
      <Risk key={place} risk={risk} />
    ))}
  </ul>
)

/**
 * Quote, reason and suggestion are each left out when empty, so that no blank line or lone prefix
 * remains. The clause and its level are shown in any case.
 */
const Risk = ({ risk: { level, clause_type: type, content, reason, suggestion } }: { risk: RiskItem }) => (
  <Item>
    <p className="flex items-center gap-2 font-medium">
      {clauseOf(type)}
      <ToneBadge tone={tones[level]}>{RiskLevelLabels[level]}</ToneBadge>
    </p>
    {content && <blockquote className="border-l-2 pl-2.5 text-muted-foreground">{content}</blockquote>}
    {reason && <p>{reason}</p>}
    {suggestion && <p>建议：{suggestion}</p>}
  </Item>
)

/**
 * Used for risks and missing clauses alike, so that one clause bears the same name in both cards.
 * The type 'penalty', for instance, reads 违约金.
 */
const clauseOf = (type: string): string => labelOf(ReviewClauseTypeLabels, type)

/**
 * The title is also the accessible name of the group, which lets a screen reader tell the cards
 * apart.
 */
const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <Card role="group" aria-label={title}>
    <CardBar title={<span className="text-sm">{title}</span>} className="min-h-9 py-1" />
    {children}
  </Card>
)

const Item = ({ children }: { children: ReactNode }) => (
  <li className="wrap-anywhere grid gap-1 border-b px-table-cell-x py-2.5 last:border-b-0">{children}</li>
)
