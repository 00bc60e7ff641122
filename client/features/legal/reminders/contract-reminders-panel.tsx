export const ContractRemindersPanel = (_: { contractId: string; contractTitle: string }) => null
