/** Whether the device has a database with this file name. Returns true if the browser cannot tell. */
export async function hasWebDatabaseFile(
  name: string,
  factory: Pick<IDBFactory, 'databases'> = indexedDB,
): Promise<boolean> {
  try {
    return (await factory.databases()).some((database) => database.name === name);
  } catch {
    return true;
  }
}
