import type { ContractObligation } from '#domain/legal/contracts/obligations.ts'

interface DutyListProps {
  contractId: string
  obligations: readonly ContractObligation[]
  /** The one that the address names. */
  markedId?: string | undefined
}

export const DutyList = (_: DutyListProps) => null
