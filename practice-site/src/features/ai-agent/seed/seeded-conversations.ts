/** The ids of what the seed `aiAgent` plants, all of it 林怡君's. */
export const SEEDED_AI = {
  /** Starred. Its replies contain thinking, a tool call, a table and code. */
  budget: 'a1c00000-0000-4000-8000-000000000001',
  /** An ended task with goals, Subtasks, outputs, context and an Earlier Summary. */
  task: 'a1c00000-0000-4000-8000-000000000002',
  /** Unread. The Scheduled Work writes into it. */
  reminders: 'a1c00000-0000-4000-8000-000000000003',
  /** Has a message with a picture, and a reply that has changed the memory. */
  poster: 'a1c00000-0000-4000-8000-000000000004',
  archived: 'a1c00000-0000-4000-8000-000000000005',
  scheduledWork: 'a1c00000-0000-4000-8000-0000000000f1',
} as const;
