export const ContractReviewTab = () => null
