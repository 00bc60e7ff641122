import { queryClient } from '../cache/client.ts'

/** Shows a change in every list of a family before the service has answered. When it fails, they are as before. */
export async function showAtOnce<List, Answer>(
  family: string,
  change: (list: List) => List,
  write: () => Promise<Answer>,
): Promise<Answer> {
  const lists = { queryKey: [family] }
  void queryClient.cancelQueries(lists)
  const before = queryClient.getQueriesData<List>(lists)
  queryClient.setQueriesData<List>(lists, (list) => list && change(list))
  try {
    return await write()
  } catch (error) {
    for (const [key, list] of before) queryClient.setQueryData(key, list)
    void queryClient.invalidateQueries(lists)
    throw error
  }
}
