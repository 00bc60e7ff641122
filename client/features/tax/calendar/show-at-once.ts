import { queryClient } from '#client/core/query/client.ts'

/** Shows a change in every list of a family before the service has answered. Answers how to take it back. */
export function showAtOnce<List>(family: string, change: (list: List) => List): () => void {
  const lists = { queryKey: [family] }
  void queryClient.cancelQueries(lists)
  const before = queryClient.getQueriesData<List>(lists)
  queryClient.setQueriesData<List>(lists, (list) => list && change(list))
  return () => {
    for (const [key, list] of before) queryClient.setQueryData(key, list)
  }
}

/** The same around the write itself: when it fails, every list shows its earlier state again. */
export async function atOnce<List, Answer>(
  family: string,
  change: (list: List) => List,
  write: () => Promise<Answer>,
): Promise<Answer> {
  const takeBack = showAtOnce(family, change)
  try {
    return await write()
  } catch (error) {
    takeBack()
    void queryClient.invalidateQueries({ queryKey: [family] })
    throw error
  }
}
