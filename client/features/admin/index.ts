export { ListFoot } from './admin-list-pagination.tsx'
