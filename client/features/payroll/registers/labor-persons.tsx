import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { newestOf } from '#client/shell/newest-of.ts'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { TextField } from '#client/ui/form-fields.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { lastFour } from '#domain/id-number.ts'
import { type LaborPerson, laborPersonsApi } from '#domain/payroll/labor-persons/api.ts'
import { NewLaborPerson } from '#domain/payroll/labor-persons/inputs.ts'
import { useCreateLaborPerson, useDeactivateLaborPerson, useLaborPersons, useUpdateLaborPerson } from './persons.ts'

/** Those whom the company pays for single pieces of work. */
export function LaborPersonDirectory({ onClose }: { onClose: () => void }) {
  const { may } = usePermissions()
  const [open, setOpen] = useState<LaborPerson | 'new'>()
  const [leaving, setLeaving] = useState<LaborPerson>()
  const deactivation = useDeactivateLaborPerson()
  const list = useLaborPersons()
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>劳务人员目录</DialogTitle>
        </DialogHeader>
        {may(laborPersonsApi.create) && (
          <Button type="button" variant="outline" className="justify-self-start" onClick={() => setOpen('new')}>
            新增劳务人员
          </Button>
        )}
        <ListState list={list} what="劳务人员">
          {({ records }) =>
            records.length === 0 ? (
              <p className="py-8 text-center text-muted-foreground text-sm">暂无劳务人员</p>
            ) : (
              <ul aria-label="劳务人员" className="min-w-0 divide-y text-sm">
                {records.map((person) => (
                  <li key={person.id} className="flex items-center justify-between gap-3 py-2">
                    <div className="min-w-0">
                      <p className="break-words font-medium">{person.name}</p>
                      <p className="break-words text-muted-foreground text-xs">{toldOf(person)}</p>
                    </div>
                    <span className="flex shrink-0 gap-1">
                      {may(laborPersonsApi.update) && (
                        <Button
                          type="button"
                          variant="ghost"
                          size="sm"
                          aria-label={`编辑${person.name}`}
                          onClick={() => setOpen(person)}
                        >
                          编辑
                        </Button>
                      )}
                      {may(laborPersonsApi.deactivate) && (
                        <Button
                          type="button"
                          variant="ghost"
                          size="sm"
                          aria-label={`停用${person.name}`}
                          onClick={() => setLeaving(person)}
                        >
                          停用
                        </Button>
                      )}
                    </span>
                  </li>
                ))}
              </ul>
            )
          }
        </ListState>
        {open && (
          <PersonDialog
            person={open === 'new' ? undefined : newestOf(list.data?.records, open)}
            onClose={() => setOpen(undefined)}
          />
        )}
        {leaving && (
          <ConfirmDialog
            title={`停用${leaving.name}？`}
            action="停用"
            onConfirm={() => deactivation.mutateAsync({ params: { id: leaving.id } })}
            onClose={() => setLeaving(undefined)}
          >
            停用后不再出现在目录中，已有的劳务报酬记录不受影响。
          </ConfirmDialog>
        )}
      </DialogContent>
    </Dialog>
  )
}

const toldOf = ({ id_card_no: number, bank_name: bank, bank_institution_code: code }: LaborPerson): string =>
  [number ? `证件后四位 ${lastFour(number)}` : '待补充证件信息', bank, code && `机构代码 ${code}`]
    .filter(Boolean)
    .join(' · ')

const typedOf = (person?: LaborPerson) => ({
  name: person?.name ?? '',
  id_card_no: person?.id_card_no ?? '',
  bank_name: person?.bank_name ?? '',
  bank_account: person?.bank_account ?? '',
  bank_institution_code: person?.bank_institution_code ?? '',
  bank_branch_code: person?.bank_branch_code ?? '',
  bank_branch_name: person?.bank_branch_name ?? '',
})

function PersonDialog({ person, onClose }: { person: LaborPerson | undefined; onClose: () => void }) {
  const creation = useCreateLaborPerson()
  const change = useUpdateLaborPerson()
  return (
    <FormDialog
      title={person ? '编辑劳务人员' : '新增劳务人员'}
      schema={NewLaborPerson}
      start={typedOf(person)}
      isShared={person !== undefined}
      action="保存"
      busy="保存中…"
      save={(body) =>
        person
          ? change.mutateAsync({ params: { id: person.id }, body: { ...body, seen: person } })
          : creation.mutateAsync({ body })
      }
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <TextField control={control} name="name" label="姓名" isRequired />
          <TextField control={control} name="id_card_no" label="身份证号" placeholder="待补充也可保存" />
          <TextField control={control} name="bank_name" label="开户行" />
          <TextField control={control} name="bank_account" label="银行账号" inputMode="numeric" />
          <TextField control={control} name="bank_institution_code" label="银行机构代码" />
          <TextField control={control} name="bank_branch_code" label="网点号" />
          <TextField control={control} name="bank_branch_name" label="网点名称" />
          <p className="col-span-full text-muted-foreground text-xs">
            正式个税申报还需要法定证件号码；当前缺失时会保留为待补充档案。
          </p>
        </>
      )}
    </FormDialog>
  )
}
