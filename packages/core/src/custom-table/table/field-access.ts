import * as v from 'valibot';

/** What the person may do with each field, by its token. A field that is missing here is hidden. */
export const fieldAccessMapShape = v.record(v.string(), v.string());
export type FieldAccessMap = v.InferOutput<typeof fieldAccessMapShape>;

/** The ids of the options that the person may select or remove, by the id of the 選項 field. */
export const optionAccessShape = v.record(v.string(), v.array(v.string()));
export type OptionAccess = v.InferOutput<typeof optionAccessShape>;

type Access = FieldAccessMap | null | undefined;

/** Without a map, every field can be seen. */
export const seesEntry = (access: Access, token: string): boolean => !access || Object.hasOwn(access, token);

/** Without a map, every field can be changed. */
export const editsEntry = (access: Access, token: string): boolean =>
  !access || (Object.hasOwn(access, token) && access[token] === 'edit');
