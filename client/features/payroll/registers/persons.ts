import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { laborPersons } from '#domain/payroll/labor-persons/api.ts'

const family = 'labor-persons'

export const useLaborPersons = (isWanted = true) =>
  useRead(family, laborPersons.list, { query: { status: 'active' } }, { enabled: isWanted })

export const useCreateLaborPerson = () =>
  useWrite(laborPersons.create, { action: '新增劳务人员', done: '新增劳务人员成功', refreshes: [family] })

export const useUpdateLaborPerson = () =>
  useWrite(laborPersons.update, { action: '编辑劳务人员', done: '编辑劳务人员成功', refreshes: [family] })

export const useDeactivateLaborPerson = () =>
  useWrite(laborPersons.deactivate, { action: '停用劳务人员', done: '停用劳务人员成功', refreshes: [family] })
