/*
 * Lays out the opening balances in two tabs, with a section for each account type that has
 * accounts. The texts come from data and each edit goes back to it by account id and side, so
 * nothing typed is held here. Each section picks a list or a table by screen width, and both draw
 * their inputs with the same function.
 */
import { Badge } from '#client/ui/badge.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { AccountTypes } from '#domain/bookkeeping/accounts.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import { AmountInput } from './amount-input.tsx'
import type { OpeningBalanceData } from './opening-balance-data.ts'

/**
 * The types are compared with the values of AccountTypes and with account_type. An account whose
 * type is in neither list appears in no tab, so a new type has to be added here. The order of the
 * sections comes from AccountTypes, not from these arrays.
 */
const tabs = [
  { value: 'balance-sheet', label: '资产负债表科目', types: ['asset', 'liability', 'equity'] },
  { value: 'income-statement', label: '利润表科目', types: ['cost', 'profit_loss'] },
]

interface GridProps {
  accounts: readonly Account[]
  /**
   * Asked for the text of one account and side, and told of each change in the same terms.
   */
  data: OpeningBalanceData
  isReadOnly: boolean
}

/**
 * Takes accounts out of the props because each section gets just those of its own type; the rest
 * is passed on unchanged. An account of type cost, for example, ends up in the section for cost
 * under the income-statement tab.
 */
export const OpeningBalanceTabs = ({ accounts, ...props }: GridProps) => (
  <Card>
    <CardHeader>
      <CardTitle>科目期初余额</CardTitle>
      <CardDescription>请在末级科目中录入期初余额。资产类科目填写借方,负债和权益类科目填写贷方。</CardDescription>
    </CardHeader>
    <CardContent>
      <Tabs defaultValue="balance-sheet">
        <TabsList>
          {tabs.map(({ value, label }) => (
            <TabsTrigger key={value} value={value}>
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
        {tabs.map(({ value, types }) => (
          <TabsContent key={value} value={value} className="grid gap-5">
            {AccountTypes.filter((type) => types.includes(type.value)).map((type) => (
              <OpeningBalanceSection
                key={type.value}
                label={type.label}
                accounts={accounts.filter(({ account_type }) => account_type === type.value)}
                {...props}
              />
            ))}
          </TabsContent>
        ))}
      </Tabs>
    </CardContent>
  </Card>
)

function OpeningBalanceSection({ label, accounts, data, isReadOnly }: GridProps & { label: string }) {
  const isMobile = useIsMobile()
  // A type without accounts shows no heading. The return has to come after the hook, since React
  // needs the same hooks on each render and the accounts may arrive later.
  if (accounts.length === 0) return null
  // A function that returns an element, called directly and not used as a component. A component
  // defined here would be a new type on each render, so React would mount its input anew and the
  // focus would be lost while typing. On narrow screens, which have no column headings, the
  // placeholder names the side.
  const field = (account: Account, side: 'debit' | 'credit', name: string) => (
    <AmountInput
      aria-label={`${account.code} ${account.name} ${name}`}
      placeholder={isMobile ? name : '0.00'}
      readOnly={isReadOnly}
      value={data.textOf(account.id, side)}
      onChange={(text) => data.handleBalanceChange(account.id, side, text)}
    />
  )
  // One layout is rendered, not both with one hidden by styles, so each account has a single pair
  // of inputs with its labels.
  return (
    <section className="grid grid-cols-1 gap-2">
      <h3 className="flex items-center gap-2 font-medium text-sm">
        {label}
        <Badge variant="secondary">{accounts.length} 个科目</Badge>
      </h3>
      {isMobile ? (
        <ul className="divide-y rounded-card border">
          {accounts.map((account) => (
            <li key={account.id} className="grid grid-cols-2 gap-2 p-3 text-sm">
              <p className="col-span-2 flex gap-2">
                <span className="font-mono text-muted-foreground">{account.code}</span>
                {account.name}
              </p>
              {field(account, 'debit', '借方余额')}
              {field(account, 'credit', '贷方余额')}
            </li>
          ))}
        </ul>
      ) : (
        <div className="overflow-hidden rounded-card border">
          <Table className="table-fixed">
            <TableHeader>
              <TableRow>
                <TableHead className="w-28">科目代码</TableHead>
                <TableHead>科目名称</TableHead>
                <TableHead className="w-44 text-right">借方余额</TableHead>
                <TableHead className="w-44 text-right">贷方余额</TableHead>
              </TableRow>
            </TableHeader>
            <TableBody>
              {accounts.map((account) => (
                <TableRow key={account.id}>
                  <TableCell className="py-1 font-mono">{account.code}</TableCell>
                  <TableCell className="truncate py-1">{account.name}</TableCell>
                  <TableCell className="py-1">{field(account, 'debit', '借方余额')}</TableCell>
                  <TableCell className="py-1">{field(account, 'credit', '贷方余额')}</TableCell>
                </TableRow>
              ))}
            </TableBody>
          </Table>
        </div>
      )}
    </section>
  )
}
