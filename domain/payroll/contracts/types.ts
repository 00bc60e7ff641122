/**
 * Maps the codes of labour contract types to their Chinese labels.
 */
export const LaborContractTypeLabels = {
  fixed_term: '固定期限劳动合同',
  open_term: '无固定期限劳动合同',
  project_based: '以完成一定工作为期限',
} as const
