/**
 * The file types that the AI can read. The site gives it a PDF unchanged, office files as PDF, and the others as text.
 */
export const AI_READABLE_FILES = [
  { extension: '.pdf', types: ['application/pdf'] },
  { extension: '.doc', types: ['application/msword'] },
  { extension: '.docx', types: ['application/vnd.openxmlformats-officedocument.wordprocessingml.document'] },
  { extension: '.xls', types: ['application/vnd.ms-excel'] },
  { extension: '.xlsx', types: ['application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'] },
  { extension: '.ppt', types: ['application/vnd.ms-powerpoint'] },
  {
    extension: '.pptx',
    types: ['application/vnd.openxmlformats-officedocument.presentationml.presentation'],
  },
  { extension: '.txt', types: ['text/plain'] },
  { extension: '.csv', types: ['text/csv', 'text/comma-separated-values'] },
  { extension: '.md', types: ['text/markdown', 'text/x-markdown'] },
];

export const AI_READABLE_FILE_EXTENSIONS = AI_READABLE_FILES.map(({ extension }) => extension);

export const AI_READABLE_FILE_TYPES = AI_READABLE_FILES.flatMap(({ types }) => types);
