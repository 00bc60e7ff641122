export const ContractLedgerTab = () => null
