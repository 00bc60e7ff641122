export const ExpiringContractsBanner = (_: { days?: number; onViewAll?: () => void }) => null
