/*
 * Serves a person's personal code and the deletion of their account. The code lives in the
 * settings row, while deletion first tests the typed email and the project memberships and only
 * then removes data. Reading the deletion form and carrying it out both use `projectsOf`, so the
 * projects shown are the ones that block it.
 */
import {
  accountDeletionEndpoints,
  deleteEmailMatches,
} from '@velmora/core/settings/account/account-deletion';
import { personalCodeEndpoints } from '@velmora/core/settings/account/personal-code';
import { CODE_RULE } from '@velmora/core/settings/settings-words';
import type { SiteTables } from '../../kit/feature';
import { invalid, refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { isProjectMember } from '../../shared/projects';
import { changeSettings, settingsOf } from './rows';

export const accountRoutes = [
  serve(personalCodeEndpoints.read, ({ person }, { tables }) => ({
    personal_code: settingsOf(tables, person.id).personalCode,
  })),

  serve(personalCodeEndpoints.save, ({ person, body: { personal_code: personalCode } }, { tables }) => {
    // The code is tested as typed, without trimming or lowercasing: `yijun` passes, `Yijun` and
    // the four characters `abcd` do not.
    if (!/^[a-z0-9-]{5,15}$/.test(personalCode)) return invalid({ personal_code: [CODE_RULE] });
    // A holder with the person's own id is fine, so saving an unchanged code succeeds.
    const holder = tables.personalSettings.find({ personalCode });
    if (holder && holder.id !== person.id) return invalid({ personal_code: ['這個代號已經有人使用。'] });
    return { personal_code: changeSettings(tables, person.id, { personalCode }).personalCode };
  }),

  serve(accountDeletionEndpoints.read, ({ person }, { tables }) => ({
    email: person.email,
    projects: projectsOf(tables, person.id),
    has_paid_plan: person.levelIsPaid,
    app_store_renews: false,
  })),

  serve(accountDeletionEndpoints.remove, ({ person, body }, { tables, tokens }) => {
    if (!deleteEmailMatches(body.email, person.email)) return invalid({ email: ['電子郵件不正確。'] });
    const names = projectsOf(tables, person.id).map(({ name }) => name);
    // Nothing has been removed at this point, so a refusal leaves the account whole.
    if (names.length > 0) return refusal(409, `請先離開這些專案：${names.join('、')}。`);

    tables.personalSettings.remove(person.id);
    tables.memoryFacts.removeWhere({ personId: person.id });
    tables.siteAllowances.removeWhere({ personId: person.id });
    // Each sign-in is ended through `tokens`, and the person's row goes last, after the rows that
    // refer to it.
    for (const { id } of tables.signIns.where({ personId: person.id })) tokens.revoke(id);
    tables.people.remove(person.id);
  }),
];

const projectsOf = (tables: SiteTables, personId: string) =>
  tables.projects
    .all()
    .filter(({ id }) => isProjectMember(tables, personId, id))
    .map(({ id, name }) => ({ id, name }));
