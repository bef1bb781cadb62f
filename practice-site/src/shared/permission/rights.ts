import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { EDIT_WORD, holdsWord } from '@velmora/core/permission/word-sets';
import { found, refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { isKeptAside } from '../projects';
import type { GrantLists } from './grant-lists';
import { reaches, type Asker } from './grantees';
import type { OwnedThing, PermissionKind } from './permission-kind';

/** A word of the kind; "view", which every word gives; or "own". The owner has every right. */
export type Right<Word extends string = never> = Word | 'view' | 'edit' | 'manage' | 'own';

/** What history, sharing and templates need to know of a kind's rights. */
export interface Rights<Word extends string = never> {
  /** An asker given as text is a person's id. */
  may(site: Site, asker: string | Asker, id: string, right: Right<Word>): boolean;
  /** Ends the request with a 404 for a person who may not see the thing, and with a 403 for one without the right. */
  require(site: Site, personId: string, id: string, right: Right<Word>): OwnedThing;
}

export const NOT_ALLOWED = '你沒有權限這麼做。';

export function rightsOf<Word extends string>(kind: PermissionKind<Word>, lists: GrantLists) {
  const may: Rights<Word>['may'] = (site, given, id, right) => {
    const asker: Asker = typeof given === 'string' ? { kind: MEMBER_KIND, id: given } : given;
    const thing = kind.find(site, id);
    if (!thing || isKeptAside(site.tables, thing.projectId)) return false;
    if (asker.kind === MEMBER_KIND && asker.id === thing.ownerId) return true;
    const held = lists
      .get(site, thing.listId ?? id)
      .flatMap((row) => (reaches(site, row, asker, thing) ? row.words : []));
    return right === 'view' ? held.length > 0 : holdsWord(right, held, kind.words);
  };

  const require: Rights<Word>['require'] = (site, personId, id, right) => {
    const thing = found(may(site, personId, id, 'view') && kind.find(site, id));
    if (!may(site, personId, id, right)) throw refusal(403, NOT_ALLOWED);
    return thing;
  };

  const listRight: Right<Word> = kind.readsList ?? EDIT_WORD;
  return { may, require, listRight };
}
