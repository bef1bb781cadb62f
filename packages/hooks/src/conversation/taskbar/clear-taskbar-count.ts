/** Removes the number of unread messages from the program's icon in the taskbar. */
export function clearTaskbarCount(taskbar: { show(shown: { count: number }): Promise<void> }): Promise<void> {
  return taskbar.show({ count: 0 });
}
