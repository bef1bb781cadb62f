export const LOCAL_WORKSPACE_DATABASE_FILE = 'velmora-workspace.db';

/** The files of earlier versions, which had several databases instead of one. */
export const FORMER_DATABASE_FILES = ['velmora-message.db', 'velmora-documents.db'];
