/** The ids of the seed's conversations. 林怡君 (`lin`) is in all of them but `chenAndWu`. */
export const SEEDED_CHATS = {
  /** One-on-ones of `lin`. `withChen` has one unread message, `withChang` is archived. */
  withChen: 'c0000000-0000-4000-8000-000000000001',
  withWu: 'c0000000-0000-4000-8000-000000000002',
  withHuang: 'c0000000-0000-4000-8000-000000000003',
  withChang: 'c0000000-0000-4000-8000-000000000004',
  chenAndWu: 'c0000000-0000-4000-8000-000000000005',
  /** Groups. `lin` is the admin of `atrium`, which has a workflow, and `wu` of `harbour`. */
  atrium: 'c0000000-0000-4000-8000-000000000011',
  harbour: 'c0000000-0000-4000-8000-000000000012',
  /** Customers. The one on Instagram has no name, is in no project and wrote over 24 hours ago. */
  line: 'c0000000-0000-4000-8000-000000000021',
  facebook: 'c0000000-0000-4000-8000-000000000022',
  instagram: 'c0000000-0000-4000-8000-000000000023',
};
