import { Link } from 'react-router'
import { asWholePage } from '#client/shell/pages.ts'
import { Button } from '#client/ui/button.tsx'

export default function MobileTaxDeductionsNotice() {
  return (
    <div className="flex h-full flex-col items-center justify-center gap-3 px-page-x text-center">
      <p className="text-muted-foreground">税务扣除设置在电脑端操作更方便</p>
      <Button asChild variant="outline">
        <Link to="/settings/tax-deductions" state={asWholePage}>
          仍在手机上打开
        </Link>
      </Button>
    </div>
  )
}
