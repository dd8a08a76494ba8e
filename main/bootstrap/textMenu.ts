/*
 * Gives pages a native context menu for text: each new web contents gets a listener, which builds
 * the entries from what was clicked and shows them over the window.
 */
import {
  app,
  BrowserWindow,
  type ContextMenuParams,
  Menu,
  type MenuItemConstructorOptions,
} from 'electron'

/** Text has no menu by itself. Where a page shows one of its own, the framework tells nothing. */
export function installTextMenu(): void {
  app.on('web-contents-created', (_event, contents) => {
    contents.on('context-menu', (_menu, place) => {
      const items = textMenu(place)
      const window = BrowserWindow.fromWebContents(contents)
      // An empty list means no menu at all, and contents without a window of their own have
      // nowhere to show one.
      if (items.length > 0 && window) Menu.buildFromTemplate(items).popup({ window })
    })
  })
}

type Place = Pick<ContextMenuParams, 'editFlags' | 'isEditable' | 'selectionText'>

export function textMenu({
  editFlags,
  isEditable,
  selectionText,
}: Place): MenuItemConstructorOptions[] {
  const copy = { role: 'copy', label: '复制', enabled: editFlags.canCopy } as const
  // Text that can't be edited offers copying alone, and a selection of blanks, such as ' ', offers
  // nothing.
  if (!isEditable) return selectionText.trim() ? [copy] : []
  return [
    { role: 'cut', label: '剪切', enabled: editFlags.canCut },
    copy,
    { role: 'paste', label: '粘贴', enabled: editFlags.canPaste },
    { type: 'separator' },
    { role: 'selectAll', label: '全选', enabled: editFlags.canSelectAll },
  ]
}
