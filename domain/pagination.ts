import type { z } from 'zod'
import { PageNumber, PageSize } from './inputs.ts'

/** The place of a page in the console's longer lists. */
export interface Pagination {
  page: number
  page_size: number
  total: number
  total_pages: number
}

/** The same for lists that tell their limit. */
export interface LimitedPage {
  page: number
  limit: number
  total: number
}

export const limited = (usual = 20) => ({ page: PageNumber, limit: PageSize(100, usual) })

export const paged = (usual = 20) => ({ page: PageNumber, page_size: PageSize(100, usual) })
export type Paged = z.output<z.ZodObject<ReturnType<typeof paged>>>

export const paginationOf = ({ page, page_size }: Paged, total: number): Pagination => ({
  page,
  page_size,
  total,
  total_pages: Math.ceil(total / page_size),
})

export const offsetOf = ({ page, page_size }: Paged): number => (page - 1) * page_size
