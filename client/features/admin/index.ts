export { AdminListPagination } from './admin-list-pagination.tsx'
