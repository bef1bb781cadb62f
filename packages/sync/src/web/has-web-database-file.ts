/** Whether the device holds a database of this file name. A page engine that cannot tell may hold one. */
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
