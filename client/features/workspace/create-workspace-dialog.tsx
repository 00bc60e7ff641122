/*
 * Lets a user create a workspace from a name, a jurisdiction and a type of entity. The values are
 * checked against the NewWorkspace schema before the mutation sends them, and the workspace in the
 * answer is announced in a toast and passed to onCreated. The parent decides whether the dialog is
 * open; this component only asks for a change through onOpenChange. The ledger currency is not
 * entered but shown as a consequence of the jurisdiction.
 */
import { zodResolver } from '@hookform/resolvers/zod'
import { useMutation } from '@tanstack/react-query'
import { useForm } from 'react-hook-form'
import { reportError } from '#client/core/errors/report.ts'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Form, FormControl, FormDescription, FormField, FormItem, FormLabel, FormMessage } from '#client/ui/form.tsx'
import { Input } from '#client/ui/input.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { JurisdictionConfig, JurisdictionOptions } from '#domain/jurisdictions/index.ts'
import { type Workspace, workspaces } from '#domain/workspaces/api.ts'
import { NewWorkspace } from '#domain/workspaces/new-workspace.ts'

/**
 * The values go into the request as they stand, so each must be one that NewWorkspace accepts. The
 * labels are only for display.
 */
const entityTypes = [
  { value: 'enterprise', label: '企业' },
  { value: 'individual_business', label: '个体工商户' },
  { value: 'freelancer', label: '自由职业者' },
]

interface CreateWorkspaceDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /**
   * Receives the workspace from the answer, not the values typed. Success doesn't close the dialog
   * by itself, so the caller has to close it or leave the page.
   */
  onCreated: (workspace: Workspace) => void
}

export function CreateWorkspaceDialog({ open, onOpenChange, onCreated }: CreateWorkspaceDialogProps) {
  // Jurisdiction and entity type start with a valid choice, which leaves only the name to fill in.
  // The form belongs to this component and not to the dialog's content, so typed values outlast
  // closing while the component stays mounted.
  const form = useForm({
    resolver: zodResolver(NewWorkspace),
    defaultValues: { name: '', entity_type: 'enterprise', jurisdiction_profile: { jurisdiction: 'CN' } },
  })
  const creation = useMutation({
    mutationFn: (body: NewWorkspace) => call(workspaces.create, { body }),
    onSuccess: ({ workspace }) => {
      toast(`工作区"${workspace.name}"创建成功！`, { variant: 'success', duration: 3000 })
      onCreated(workspace)
    },
    // Nothing is closed or reset after a failure, so the entries are still there for another try.
    onError: (error) => reportError(error, { action: '创建工作区' }),
  })
  // Watching renders the dialog again with each choice, which keeps the currency under the select
  // in step. The value is used as a key into JurisdictionConfig, so it must be a known
  // jurisdiction from the first render on; the default 'CN' provides that.
  const jurisdiction = form.watch('jurisdiction_profile.jurisdiction')

  // handleSubmit calls the mutation only with values that passed the schema, and otherwise the
  // messages appear under the fields. The submit button is disabled while a request is pending, so
  // a second click doesn't create a second workspace. The cancel button needs its explicit type,
  // because a button inside a form submits by default.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>创建工作区</DialogTitle>
          <DialogDescription>注册司法辖区决定账簿币种，创建后不可修改。</DialogDescription>
        </DialogHeader>
        <Form {...form}>
          <form className="grid gap-4" onSubmit={form.handleSubmit((values) => creation.mutate(values))}>
            <FormField
              control={form.control}
              name="name"
              render={({ field }) => (
                <FormItem>
                  <FormLabel>工作区名称</FormLabel>
                  <FormControl>
                    <Input placeholder="例如：杭州云起科技" autoFocus {...field} />
                  </FormControl>
                  <FormMessage />
                </FormItem>
              )}
            />
            <FormField
              control={form.control}
              name="jurisdiction_profile.jurisdiction"
              render={({ field }) => (
                <FormItem>
                  <FormLabel>注册司法辖区</FormLabel>
                  <Select value={field.value ?? undefined} onValueChange={field.onChange}>
                    <FormControl>
                      <SelectTrigger>
                        <SelectValue />
                      </SelectTrigger>
                    </FormControl>
                    <SelectContent>
                      {JurisdictionOptions.map(({ value, label }) => (
                        <SelectItem key={value} value={value}>
                          {label}
                        </SelectItem>
                      ))}
                    </SelectContent>
                  </Select>
                  <FormDescription>功能本位币：{JurisdictionConfig[jurisdiction].functionalCurrency}</FormDescription>
                  <FormMessage />
                </FormItem>
              )}
            />
            <FormField
              control={form.control}
              name="entity_type"
              render={({ field }) => (
                <FormItem>
                  <FormLabel>经营主体</FormLabel>
                  <Select value={field.value ?? undefined} onValueChange={field.onChange}>
                    <FormControl>
                      <SelectTrigger>
                        <SelectValue />
                      </SelectTrigger>
                    </FormControl>
                    <SelectContent>
                      {entityTypes.map(({ value, label }) => (
                        <SelectItem key={value} value={value}>
                          {label}
                        </SelectItem>
                      ))}
                    </SelectContent>
                  </Select>
                  <FormMessage />
                </FormItem>
              )}
            />
            <DialogFooter>
              <Button type="button" variant="outline" onClick={() => onOpenChange(false)}>
                取消
              </Button>
              <Button type="submit" disabled={creation.isPending}>
                {creation.isPending ? '创建中...' : '创建并进入工作区'}
              </Button>
            </DialogFooter>
          </form>
        </Form>
      </DialogContent>
    </Dialog>
  )
}
