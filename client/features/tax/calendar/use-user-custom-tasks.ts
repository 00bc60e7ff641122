import { calendarFamilies } from '#client/core/books.ts'
import { showAtOnce } from '#client/core/query/optimistic-change.ts'
import { type Telling, tellFailureAs } from '#client/core/query/own-messages.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import type { Day } from '#domain/dates.ts'
import { type TaskStatus, type UserCustomTask, userCustomTasksApi } from '#domain/tax/calendar/api.ts'

interface Filters {
  status?: TaskStatus
  from?: Day
  to?: Day
}

/** The signed-in person's own, in the present company. */
export function useUserCustomTasks(filters: Filters = {}) {
  const { data, ...query } = useRead('user-custom-tasks', userCustomTasksApi.list, { query: filters })
  return { ...query, data: data?.tasks }
}

export const useCreateUserCustomTask = ({ failed }: Pick<Telling<unknown>, 'failed'> = {}) =>
  useWrite(userCustomTasksApi.create, {
    action: '创建待办事项',
    done: '待办事项已创建',
    tellFailure: tellFailureAs(failed),
    refreshes: calendarFamilies,
  })

const toggled = (task: UserCustomTask): UserCustomTask => ({
  ...task,
  status: task.status === 'done' ? 'pending' : 'done',
})

/** Every list shows the other status at once; the service decides which one is stored. */
export const useToggleUserCustomTask = ({ failed, ...told }: Telling<UserCustomTask, string> = {}) =>
  useWork(
    (id: string) =>
      showAtOnce(
        'user-custom-tasks',
        ({ tasks }: { tasks: UserCustomTask[] }) => ({
          tasks: tasks.map((task) => (task.id === id ? toggled(task) : task)),
        }),
        () => call(userCustomTasksApi.toggle, { params: { id } }),
      ),
    {
      ...told,
      action: '更新待办事项',
      tellFailure: tellFailureAs(failed, { isAll: true }),
      refreshes: calendarFamilies,
      recordOf: (id) => id,
      isStep: true,
    },
  )

export const useDeleteUserCustomTask = () =>
  useWrite(userCustomTasksApi.remove, { action: '删除待办事项', done: '已删除', refreshes: calendarFamilies })
