const steps = [
  ['入职建档', '采集身份、联系方式、入职日期'],
  ['在职维护', '薪酬、专项扣除、个税累计'],
  ['办理离职', '只对已选在职员工生效'],
  ['离职归档', '保留历史工资与申报记录'],
] as const

/** How far people have come, in the order in which they do. */
export const EmployeeLifecycleStrip = ({ counts }: { counts: readonly [number, number, number, number] }) => (
  <div className="@container border-b">
    <ol className="grid grid-cols-2 gap-x-4 gap-y-1.5 px-table-cell-x py-2 @min-3xl:grid-cols-4">
      {steps.map(([label, hint], place) => (
        <li key={label} className="text-xs">
          <p className="font-medium">
            {place + 1}. {label} <span className="ml-1 text-primary tabular-nums">{counts[place]}</span>
          </p>
          <p className="text-muted-foreground">{hint}</p>
        </li>
      ))}
    </ol>
  </div>
)
