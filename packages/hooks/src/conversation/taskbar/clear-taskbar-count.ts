/** Takes the number of unread messages off the program's button. */
export function clearTaskbarCount(taskbar: { show(shown: { count: number }): Promise<void> }): Promise<void> {
  return taskbar.show({ count: 0 });
}
