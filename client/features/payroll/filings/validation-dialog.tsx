import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import type { ReactNode } from 'react'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import type { IitFilingValidation } from '#domain/payroll/filings/api.ts'

export const ValidationDialog = ({ found, onClose }: { found: IitFilingValidation; onClose: () => void }) => (
  <Dialog open onOpenChange={onClose}>
    <DialogContent aria-describedby={undefined}>
      <DialogHeader>
        <DialogTitle>数据完整性验证结果</DialogTitle>
      </DialogHeader>
      {found.has_errors ? (
        <Alert variant="destructive">
          <WarningCircleIcon aria-hidden />
          <AlertTitle>发现数据问题</AlertTitle>
          <AlertDescription>共验证 {found.total_employees} 名员工，发现以下问题，请修正后再申报。</AlertDescription>
        </Alert>
      ) : (
        <Alert>
          <CheckCircleIcon aria-hidden className="text-success" />
          <AlertTitle>验证通过</AlertTitle>
          <AlertDescription>共验证 {found.total_employees} 名员工，所有必填信息完整，可以进行申报。</AlertDescription>
        </Alert>
      )}
      {found.missing_fields.length > 0 && (
        <Findings
          title={`缺失必填字段（${found.missing_fields.length}人）`}
          columns={['员工姓名', '缺失字段']}
          rows={found.missing_fields.map(({ employee_name, missing }) => [
            employee_name,
            <span key="missing" className="flex flex-wrap gap-1">
              {missing.map((field) => (
                <ToneBadge key={field} tone="destructive">
                  {field}
                </ToneBadge>
              ))}
            </span>,
          ])}
        />
      )}
      {found.duplicate_id_cards.length > 0 && (
        <Findings
          title={`身份证号重复（${found.duplicate_id_cards.length}组）`}
          columns={['身份证号', '重复员工']}
          rows={found.duplicate_id_cards.map(({ id_card_no, employee_names }) => [
            id_card_no,
            employee_names.join('、'),
          ])}
        />
      )}
      <p className="text-muted-foreground text-xs">验证时间：{momentText(found.validated_at, 'time')}</p>
      <DialogFooter>
        <Button type="button" variant="outline" onClick={onClose}>
          关闭
        </Button>
      </DialogFooter>
    </DialogContent>
  </Dialog>
)

interface FindingsProps {
  title: string
  columns: readonly [string, string]
  rows: readonly (readonly [string, ReactNode])[]
}

const Findings = ({ title, columns, rows }: FindingsProps) => (
  <section className="grid gap-2">
    <h3 className="font-medium text-sm">{title}</h3>
    <Table aria-label={title}>
      <TableHeader>
        <TableRow>
          {columns.map((column) => (
            <TableHead key={column}>{column}</TableHead>
          ))}
        </TableRow>
      </TableHeader>
      <TableBody>
        {rows.map(([name, finding]) => (
          <TableRow key={name}>
            <TableCell isRowName>{name}</TableCell>
            <TableCell className="whitespace-normal">{finding}</TableCell>
          </TableRow>
        ))}
      </TableBody>
    </Table>
  </section>
)
