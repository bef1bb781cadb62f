/** Whether the device holds a database of this file name. A page engine that cannot tell may hold one. */
export async function hasWebDatabaseFile(name: string): Promise<boolean> {
  try {
    return (await indexedDB.databases()).some((database) => database.name === name);
  } catch {
    return true;
  }
}
