/*
 * Compares the extracted clauses of the contract at hand with those of another one chosen from a
 * search. The search text is debounced into the contract list, the choice fixes the second
 * contract, and the button sends the pair to the service. Answers are kept per other contract for
 * as long as the component lives, and the one belonging to the current choice is rendered as
 * counts and lines. A refusal for lack of clauses is turned into an error that tells what to do
 * first.
 */
import { useState } from 'react'
import { useWork } from '#client/core/query/use-write.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { FilterSearch } from '#client/ui/filter-bar.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { failureFrom } from '#domain/failures.ts'
import { contractComparisonsApi } from '#domain/legal/review/api.ts'
import { ReviewClauseTypeLabels } from '#domain/legal/review/catalogues.ts'
import type { ClauseComparisonResult } from '#domain/legal/review/records.ts'
import { wholePercent } from '#domain/money.ts'
import { labelOf } from '#domain/options.ts'
import { useContracts } from './contracts.ts'

interface Pair {
  contractId: string
  otherId: string
}

/**
 * Translates one particular refusal and returns everything else untouched, so that unrelated
 * errors keep their own message and code.
 */
function explained(error: unknown): unknown {
  const { status, message } = failureFrom(error)
  // Both signs are required: status 400 alone covers other bad requests too, so the wording is
  // tested as well, regardless of case. If the service changes that wording, its raw message is
  // shown again.
  if (status !== 400 || !/no clause data/i.test(message)) return error
  return new ApiError('两份合同都还没有可比对的条款', {
    code: 'CONTRACT_CLAUSES_NOT_EXTRACTED',
    status,
    solution: '先在「合同审查」里把两份合同的条款跑出来，再回来点「开始比对」。',
  })
}

const useCompareClauses = () =>
  useWork(
    async ({ contractId, otherId }: Pair) => {
      // The order counts: the contract on the page goes in as a and the chosen one as b, and
      // swapping them may turn added clauses into removed ones.
      const body = { contract_a_id: contractId, contract_b_id: otherId }
      // The handler only swaps the error and throws again, so the write still fails and no result
      // is stored.
      const answer = await call(contractComparisonsApi.compare, { body }).catch((error: unknown) => {
        throw explained(error)
      })
      return answer.comparison_result
    },
    { action: '合同条款比对' },
  )

/** What two contracts agree on, by the clauses that reviews have found in them. */
export function ContractClauseComparison({ contractId }: { contractId: string }) {
  const [search, setSearch] = useState('')
  const [otherId, setOtherId] = useState('')
  // Keyed by the other contract's id. Going from contract B to C and back to B shows the earlier
  // result at once, without a new request.
  const [results, setResults] = useState<ReadonlyMap<string, ClauseComparisonResult>>(new Map())
  const q = useDebouncedValue(search.trim())
  // An empty search sends no q at all. The page's own contract is filtered out here, since
  // comparing it with itself would say nothing.
  const others = useContracts(q ? { q } : {}).data?.filter(({ id }) => id !== contractId) ?? []
  const comparison = useCompareClauses()
  // Undefined until this very choice has been compared, so a result never stands under another
  // contract's name.
  const result = results.get(otherId)
  // The id is the one chosen at the click. If the choice changes while the request runs, the
  // answer is still filed under the contract it was asked for. A new map is built each time,
  // because React would not notice a change inside the old one.
  const compare = () =>
    comparison.mutate(
      { contractId, otherId },
      { onSuccess: (found) => setResults((known) => new Map([...known, [otherId, found]])) },
    )
  return (
    <div className="grid gap-3 text-sm">
      <div className="flex flex-wrap items-center gap-2">
        <FilterSearch
          className="w-full max-md:flex-none md:max-w-56"
          placeholder="搜索合同标题、编号或对方名称"
          value={search}
          onChange={setSearch}
        />
        <Choice
          label="选择要比对的另一份合同"
          className="min-w-0 flex-1"
          placeholder="选择另一份合同"
          value={otherId}
          onChange={setOtherId}
          options={others.map(({ id, title, contract_number: number }) => ({
            value: id,
            label: [title, number].filter(Boolean).join(' · '),
          }))}
        />
        <Button type="button" variant="outline" disabled={!otherId || comparison.isPending} onClick={compare}>
          {comparison.isPending ? '比对中...' : '开始比对'}
        </Button>
      </div>
      <p className="text-muted-foreground text-xs">
        比对读的是两份合同已抽取的条款；任一边还没做过审查抽取时，服务端会直接拒绝，不会给出「无差异」的结论。
      </p>
      {result && <Differences {...result} />}
    </div>
  )
}

function Differences({ added, removed, modified, unchanged }: ClauseComparisonResult) {
  // One line per difference, grouped as added, removed, then modified. Unchanged clauses are only
  // counted above, so with 0 added, 0 removed, 0 modified and 7 unchanged the list is empty and
  // the sentence about no differences takes its place.
  const lines = [
    ...added.map(({ clause_type: type }) => `新增条款：${labelOf(ReviewClauseTypeLabels, type)}`),
    ...removed.map(({ clause_type: type }) => `缺失条款：${labelOf(ReviewClauseTypeLabels, type)}`),
    ...modified.map(
      ({ clause_type: type, similarity }) =>
        `条款内容有出入：${labelOf(ReviewClauseTypeLabels, type)}（相似度 ${wholePercent(similarity)}）`,
    ),
  ]
  return (
    <div className="grid gap-1 rounded-card border border-dashed p-3">
      <p className="font-medium">
        新增 {added.length} · 删除 {removed.length} · 变更 {modified.length} · 相同 {unchanged.length}
      </p>
      <p className="whitespace-pre-line">{lines.join('\n') || '两份合同的已抽取条款没有差异。'}</p>
    </div>
  )
}
