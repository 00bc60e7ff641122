const steps = [
  ['入职建档', '采集身份、联系方式、入职日期'],
  ['在职维护', '薪酬、专项扣除、个税累计'],
  ['办理离职', '只对已选在职员工生效'],
  ['离职归档', '保留历史工资与申报记录'],
] as const

/** How far people have come, in the order in which they do. */
export const EmployeeLifecycleStrip = ({ counts }: { counts: readonly [number, number, number, number] }) => (
  <div className="@container border-t px-table-cell-x py-2 text-xs">
    <p className="mb-1 text-muted-foreground">按员工全生命周期维护：入职建档、在职薪酬、办理离职、离职归档</p>
    <ol className="grid grid-cols-2 gap-x-4 gap-y-1 @min-2xl:grid-cols-4 @min-5xl:flex @min-5xl:justify-between">
      {steps.map(([label, hint], place) => (
        <li key={label} className="flex flex-wrap gap-x-2">
          <span className="font-medium">
            {place + 1}. {label}
          </span>
          <span className="text-primary tabular-nums">{counts[place]}</span>
          <span className="text-muted-foreground @max-3xl:hidden @max-5xl:basis-full">{hint}</span>
        </li>
      ))}
    </ol>
  </div>
)
