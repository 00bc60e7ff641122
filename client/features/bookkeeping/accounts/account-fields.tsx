import { useFormContext } from 'react-hook-form'
import { FormControl, FormField, FormItem, FormLabel, FormMessage } from '#client/ui/form.tsx'
import { Input } from '#client/ui/input.tsx'
import { Textarea } from '#client/ui/textarea.tsx'

/** What can be said of an account at any time. */
interface AccountTexts {
  name: string
  description: string
}

export const AccountNameField = () => (
  <FormField
    control={useFormContext<AccountTexts>().control}
    name="name"
    render={({ field }) => (
      <FormItem>
        <FormLabel>科目名称 *</FormLabel>
        <FormControl>
          <Input placeholder="库存现金" autoComplete="off" {...field} />
        </FormControl>
        <FormMessage />
      </FormItem>
    )}
  />
)

export const AccountDescriptionField = ({ rows }: { rows: number }) => (
  <FormField
    control={useFormContext<AccountTexts>().control}
    name="description"
    render={({ field }) => (
      <FormItem className="col-span-full">
        <FormLabel>科目说明（可选）</FormLabel>
        <FormControl>
          <Textarea rows={rows} placeholder="描述该科目的用途和说明..." {...field} />
        </FormControl>
        <FormMessage />
      </FormItem>
    )}
  />
)
