import { AddressBookIcon } from '@phosphor-icons/react/AddressBook'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { TextField } from '#client/ui/form-fields.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { lastFour } from '#domain/id-number.ts'
import { type LaborPerson, laborPersons } from '#domain/payroll/labor-persons/api.ts'
import { NewLaborPerson } from '#domain/payroll/labor-persons/inputs.ts'
import { laborFees } from '#domain/payroll/registers/labor-fees.ts'
import { IncomeRegister } from './income-register.tsx'
import { useCreateLaborPerson, useDeactivateLaborPerson, useLaborPersons } from './persons.ts'

/** Payments for work, with the directory of those who do it. */
export function LaborFeeTab() {
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <IncomeRegister
        register={laborFees}
        tools={<PageAction icon={AddressBookIcon} label="劳务人员" variant="outline" onClick={() => setOpen(true)} />}
      />
      {isOpen && <Directory onClose={() => setOpen(false)} />}
    </>
  )
}

function Directory({ onClose }: { onClose: () => void }) {
  const { may } = usePermissions()
  const [isAdding, setAdding] = useState(false)
  const [leaving, setLeaving] = useState<LaborPerson>()
  const deactivation = useDeactivateLaborPerson()
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>劳务人员目录</DialogTitle>
        </DialogHeader>
        {may(laborPersons.create) && (
          <Button type="button" variant="outline" className="justify-self-start" onClick={() => setAdding(true)}>
            新增劳务人员
          </Button>
        )}
        <ListState list={useLaborPersons()} what="劳务人员">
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
                    {may(laborPersons.deactivate) && (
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
                  </li>
                ))}
              </ul>
            )
          }
        </ListState>
        {isAdding && <NewPersonDialog onClose={() => setAdding(false)} />}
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

const nobody = {
  name: '',
  id_card_no: '',
  bank_name: '',
  bank_account: '',
  bank_institution_code: '',
  bank_branch_code: '',
  bank_branch_name: '',
}

function NewPersonDialog({ onClose }: { onClose: () => void }) {
  const creation = useCreateLaborPerson()
  return (
    <FormDialog
      title="新增劳务人员"
      schema={NewLaborPerson}
      start={nobody}
      action="保存"
      busy="保存中…"
      save={(body) => creation.mutateAsync({ body })}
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
