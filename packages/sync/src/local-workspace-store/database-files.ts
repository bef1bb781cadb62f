export const LOCAL_WORKSPACE_DATABASE_FILE = 'velmora-workspace.db';

/** The files that clients kept before there was one store for everything. */
export const FORMER_DATABASE_FILES = ['velmora-message.db', 'velmora-documents.db'];
