/** The whole page is behind "更多操作". */
export default function MobileTaxDeductionsNotice() {
  return (
    <p className="flex h-full items-center justify-center px-page-x text-center text-muted-foreground">
      税务扣除设置在电脑端操作更方便
    </p>
  )
}
