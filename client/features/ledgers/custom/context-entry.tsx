import { EyeIcon } from '@phosphor-icons/react/Eye'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { Alert } from '#client/ui/alert.tsx'
import { Button, type ButtonProps } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogHeader, DialogTitle, DialogTrigger } from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import type { Day } from '#domain/dates.ts'
import type { CustomLedgerTemplate } from '#domain/ledgers/custom/api.ts'
import { CustomLedgerTemplates } from '#domain/ledgers/custom/definition.ts'
import { type LedgerForm, withDays } from '#domain/ledgers/custom/editing.ts'
import {
  addressOf,
  useCustomLedgerCatalog,
  useCustomLedgerViewMutations,
  useMayManageLedgers,
} from './custom-ledgers.ts'
import { LedgerPlan } from './ledger-plan.tsx'
import { CustomLedger } from './preview-panel.tsx'

interface ContextEntryProps {
  startDate: Day
  endDate: Day
  triggerLabel?: string
  triggerVariant?: ButtonProps['variant']
}

/** Makes a custom ledger from a template over the days of the screen on which it stands. */
export function CustomLedgerContextEntry({
  triggerLabel = '创建个性账本视图',
  triggerVariant = 'outline',
  ...days
}: ContextEntryProps) {
  const mayManage = useMayManageLedgers()
  const catalog = useCustomLedgerCatalog(mayManage)
  const [isOpen, setOpen] = useState(false)
  const Icon = triggerVariant === 'default' ? PlusIcon : EyeIcon
  return (
    <Dialog open={isOpen} onOpenChange={setOpen}>
      <DialogTrigger asChild>
        <Button type="button" variant={triggerVariant} disabled={!mayManage}>
          <Icon aria-hidden />
          {triggerLabel}
        </Button>
      </DialogTrigger>
      {isOpen && <Creation {...days} catalog={catalog} onClose={() => setOpen(false)} />}
    </Dialog>
  )
}

interface CreationProps extends Pick<ContextEntryProps, 'startDate' | 'endDate'> {
  catalog: ReturnType<typeof useCustomLedgerCatalog>
  onClose: () => void
}

function Creation({ startDate, endDate, catalog, onClose }: CreationProps) {
  const [form, setForm] = useState<LedgerForm | null>(null)
  const choose = ({ name, definition }: CustomLedgerTemplate) => {
    const days = { from: startDate || undefined, to: endDate || undefined }
    setForm({ name, definition: withDays(definition, days) })
  }
  return (
    <DialogContent aria-describedby={undefined}>
      <DialogHeader>
        <DialogTitle>{form ? '个性账本创建工作台' : '选择个性账本模板'}</DialogTitle>
      </DialogHeader>
      {form ? (
        <Workbench form={form} onName={(name) => setForm({ ...form, name })} onClose={onClose} />
      ) : (
        <Templates catalog={catalog} onChoose={choose} />
      )}
    </DialogContent>
  )
}

interface TemplatesProps extends Pick<CreationProps, 'catalog'> {
  onChoose: (template: CustomLedgerTemplate) => void
}

const Templates = ({ catalog, onChoose }: TemplatesProps) => (
  <ListState
    list={catalog}
    what="账本模板"
    failure="无法加载账本模板"
    loading={<p className="text-muted-foreground text-sm">正在加载账本模板</p>}
  >
    {({ templates }) => (
      <div className="grid gap-2 sm:grid-cols-2">
        {templates.map((template) => (
          <Button
            key={template.id}
            type="button"
            variant="outline"
            disabled={!CustomLedgerTemplates.some(({ value }) => value === template.id)}
            onClick={() => onChoose(template)}
          >
            预览{template.name}
          </Button>
        ))}
      </div>
    )}
  </ListState>
)

interface WorkbenchProps {
  form: LedgerForm
  onName: (name: string) => void
  onClose: () => void
}

function Workbench({ form: { name, definition }, onName, onClose }: WorkbenchProps) {
  const navigate = useNavigate()
  const saving = useCustomLedgerViewMutations()
  const save = () => saving.propose({ operation: 'create', name: name.trim(), definition })
  return (
    <>
      <CustomLedger definition={definition} />
      {!saving.plan && (
        <form
          className="grid gap-3"
          onSubmit={(event) => {
            event.preventDefault()
            save()
          }}
        >
          <Field label="个性账本名称">
            <Input maxLength={160} value={name} onChange={({ target }) => onName(target.value)} />
          </Field>
          {saving.failure && <Alert variant="destructive">{saving.failure}</Alert>}
          <Button type="submit" className="justify-self-end" disabled={!name.trim() || saving.isProposing}>
            保存草稿并确认
          </Button>
        </form>
      )}
      <LedgerPlan
        saving={saving}
        finish={(viewId) => (viewId ? '查看新建个性账本' : '返回个性账本列表')}
        onFinish={(viewId) => {
          onClose()
          void navigate(addressOf(viewId))
        }}
      />
    </>
  )
}
