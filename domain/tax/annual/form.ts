/** The official form changed with the return for 2024: more lines, other numbers. */
export type AnnualForm = 'since2024' | 'until2023'

export const formOfYear = (year: number): AnnualForm => (year >= 2024 ? 'since2024' : 'until2023')
