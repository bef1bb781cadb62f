/*
 * Joins the settings routes into one feature, adds the coding settings, and offers a seed that
 * fills one person's settings, Memory and allowed sites. Routes and seed write through the same
 * helpers, so seeded settings rows have the same form as saved ones.
 */
import { codingSettingsEndpoints } from '@velmora/core/settings/coding-settings';
import { defineFeature } from '../../kit/feature';
import { serve } from '../../kit/serve';
import { accountRoutes } from './account';
import { addFact, memoryRoutes } from './memory';
import { changeSettings, settingsOf } from './rows';
import { siteAllowanceRoutes } from './site-allowances';

export default defineFeature({
  routes: [
    ...accountRoutes,
    ...memoryRoutes,
    ...siteAllowanceRoutes,
    serve(codingSettingsEndpoints.read, ({ person }, { tables }) => ({
      data: { branch_choice: settingsOf(tables, person.id).branchChoice },
    })),
    serve(codingSettingsEndpoints.save, ({ person, body }, { tables }) => {
      changeSettings(tables, person.id, { branchChoice: body.branch_choice });
      return { data: body };
    }),
  ],
  seeds: {
    settings: {
      plant(site) {
        changeSettings(site.tables, 'lin', { personalCode: 'yijun' });
        for (const text of [
          '報價一律以新台幣計，並註明是否含稅。',
          '每週一早上整理上週的門市數字。',
          '寫給客戶的信，結尾署名「怡君」。',
        ]) {
          // `addFact` does not check limits itself; these short texts are within them. They get
          // the numbers 1, 2 and 3 if the person had no facts before.
          addFact(site, 'lin', text);
        }
        for (const website of ['weather.example', 'maps.example']) {
          site.tables.siteAllowances.add({ personId: 'lin', site: website, createdAt: site.time() });
        }
      },
    },
  },
});
