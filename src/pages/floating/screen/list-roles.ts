/**
 * An option may hold no control: screen readers would hide a field in it. So while one of its rows
 * is being edited, a list box is a plain list.
 */

export function listRole(label: string, hasField: boolean, { multiple = false } = {}) {
  const box = { role: 'listbox', 'aria-multiselectable': multiple };
  return { 'aria-label': label, ...(hasField ? { role: 'list' } : box) };
}

export function rowRole(listHasField: boolean, selected: boolean) {
  return listHasField ? { role: 'listitem' } : { role: 'option', 'aria-selected': selected };
}
