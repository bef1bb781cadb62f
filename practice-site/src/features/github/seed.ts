/*
 * Plants a connected GitHub account and a private repository that it may use. The shared constants
 * keep the two rows in step: `repositoriesOf` matches the account's `login` against the
 * repository's `logins`.
 */
import type { Seed } from '../../kit/feature';
import { GITHUB_ACCOUNT } from '../credentials/credential-kind';

export const SEEDED_GITHUB = {
  accountId: 'github-lin',
  login: 'yijun-lin',
  repository: 'harbour-books/shop',
} as const;

/**
 * Keys are paths inside the repository and values are whole files. The scripts are only text here.
 * Their fee ends at exactly 1000, as the comparison includes it.
 */
const FILES = {
  'README.md':
    '# 港邊書店\n\n書店的網站。\n\n- 營業時間：週二到週日，11:00 到 20:00\n- TODO：補上讀書會的報名方式\n',
  'package.json':
    '{\n  "name": "shop",\n  "private": true,\n  "type": "module",\n  "scripts": { "test": "node --test" }\n}\n',
  'src/shipping.js': `/** 滿這個金額就免運費。 */
const FREE_FROM = 1000;

const FEE = 80;

export function shippingOf(total) {
  return total >= FREE_FROM ? 0 : FEE;
}
`,
  'src/shipping.test.js': `import assert from 'node:assert';
import test from 'node:test';
import { shippingOf } from './shipping.js';

test('滿額免運', () => {
  assert.equal(shippingOf(100), 80);
  assert.equal(shippingOf(1000), 0);
});
`,
  '文件/退換貨 說明.md': '# 退換貨\n\n收到書之後七天內可以退換。\n',
};

/** One connected account, and one small repository to clone. */
export const gitHubSeed: Seed = {
  plant({ tables, ago }) {
    const { accountId, login, repository } = SEEDED_GITHUB;
    tables.credentials.put({
      id: accountId,
      ownerId: 'lin',
      projectId: null,
      type: GITHUB_ACCOUNT,
      name: login,
      login,
      data: {},
      status: 'connected',
    });

    // The commits are imported only when the bare repository is first made, so a kept folder that
    // already has it does not take up later changes.
    tables.gitHubRepositories.put({
      id: repository,
      isPrivate: true,
      logins: [login],
      commits: [{ message: '書店的網站', author: '林怡君', at: ago(60 * 24 * 30), files: FILES }],
    });
  },
};
