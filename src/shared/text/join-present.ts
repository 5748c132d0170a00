/** Joins the parts of a line that say something: "星河科技 · 前端工程师", or one of them alone. */
export function joinPresent(parts: readonly (string | null | undefined)[], by = ' · '): string {
  return parts.filter(Boolean).join(by);
}
