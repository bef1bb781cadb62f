import { changedFields } from './changed-fields';
import { mergedRecord, type Merges } from './merged-list';

interface FormToSave<Form, Body> {
  /** The form as this person has opened it, and as it is now. */
  before: Form;
  changed: Form;
  /** Reads the values that the site has now. */
  read(): Promise<Form>;
  /** For keys whose values are lists or records. Any other changed value is sent as it is here. */
  merges?: Merges<Form>;
  /** For a request that differs from the form or needs all keys. Without this, the changed keys are sent. */
  bodyOf?(changes: Partial<Form>, newest: Form): Body;
}

/**
 * The body of a save that sends a form or a list whole, which would otherwise undo what others have changed since the form
 * was opened. Before each try, it reads the newest values and lays the changes of this person over them. What others have
 * added stays, what they have removed does not come back, and only what this person has changed differs. Windows of one
 * computer take turns from the read to the response. What somebody on another computer saves in that moment is still
 * undone, because the site knows no versions.
 *
 *     call(http, saveRole, { params: { id }, body: changesOverNewest({ before, changed, read, merges }) })
 *
 * If the response to an earlier try was lost, the site may already have created a new entry and given it an id. So for a
 * list whose entries get such ids, the function in `merges` must first find the entry there and take over its id.
 */
export const changesOverNewest =
  <Form extends object, Body = Partial<Form>>({
    before,
    changed,
    read,
    merges,
    bodyOf = (changes) => changes as Body,
  }: FormToSave<Form, Body>) =>
  async (): Promise<Body> => {
    const newest = await read();
    const merged = mergedRecord({ before, changed, newest }, merges);
    const keys = Object.keys(changedFields(changed, before)) as (keyof Form)[];
    return bodyOf(Object.fromEntries(keys.map((key) => [key, merged[key]])) as Partial<Form>, newest);
  };
