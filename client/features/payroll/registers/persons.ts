import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { laborPersonsApi } from '#domain/payroll/labor-persons/api.ts'

const family = 'labor-persons'

export const useLaborPersons = (isWanted = true) =>
  useRead(family, laborPersonsApi.list, { query: { status: 'active' } }, { enabled: isWanted })

export const useCreateLaborPerson = () =>
  useWrite(laborPersonsApi.create, { action: '新增劳务人员', done: '新增劳务人员成功', refreshes: [family] })

export const useUpdateLaborPerson = () =>
  useWrite(laborPersonsApi.update, { action: '编辑劳务人员', done: '编辑劳务人员成功', refreshes: [family] })

export const useDeactivateLaborPerson = () =>
  useWrite(laborPersonsApi.deactivate, { action: '停用劳务人员', done: '停用劳务人员成功', refreshes: [family] })
