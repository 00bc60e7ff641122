/** The switch says what readers see from now on, a form that it has been saved. */
export const doneWith =
  (updated: string) =>
  (_: unknown, { body = {} }: { body?: { is_published?: boolean | undefined } | undefined }): string => {
    const { is_published: isPublished, ...others } = body
    if (Object.keys(others).length > 0) return updated
    return isPublished ? '已发布' : '已隐藏'
  }
