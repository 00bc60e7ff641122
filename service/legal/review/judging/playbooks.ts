/*
 * Holds the fixed sets of demands a company can choose from, each with clauses that must be there,
 * limits and a guidance in words. A wish carries only an id, which playbookOf turns into the
 * entry.
 */
import type { ReviewClauseType } from '#domain/legal/review/catalogues.ts'
import type { ReviewPlaybook } from '#domain/legal/review/records.ts'
import type { Limits } from '../rules/rule.ts'

interface Playbook extends ReviewPlaybook {
  /** What no contract may lack. */
  needs: readonly Exclude<ReviewClauseType, 'other'>[]
  /**
   * Where a number also stands in guidance, both must change together: prepaid 30 is "30%" there,
   * paymentDays 15 is "15 天".
   */
  limits: Partial<Limits>
  /** For models. */
  guidance: string
}

/** What a company looks at besides, whatever the contract. */
export const playbooks: readonly Playbook[] = [
  {
    id: 'buying',
    name: '采购要点',
    needs: ['delivery', 'acceptance', 'warranty', 'penalty'],
    limits: { prepaid: 30 },
    guidance: '预付不超过 30%，验收合格后付尾款；必须有交付日期、验收标准、质保期和逾期交货的违约金。',
  },
  {
    id: 'selling',
    name: '销售回款要点',
    needs: ['payment_terms', 'penalty', 'acceptance'],
    limits: { paymentDays: 15 },
    guidance: '交付后 15 天内收款，付款不取决于第三方；必须有逾期付款的违约金，以及逾期不验收视为通过的约定。',
  },
  {
    id: 'services',
    name: '服务与成果要点',
    needs: ['ip_ownership', 'confidentiality', 'acceptance', 'termination'],
    limits: {},
    guidance: '成果的知识产权、双方的保密、按阶段验收和提前解除时的结算都要写明。',
  },
]

/**
 * Null or an unknown id gives undefined, which lacksOfBusiness takes as no extra needs.
 */
export const playbookOf = (id: string | null | undefined): Playbook | undefined =>
  playbooks.find((playbook) => playbook.id === id)
