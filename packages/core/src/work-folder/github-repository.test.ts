import { expect, it } from 'vitest';
import { gitHubRepositoryOf } from './github-repository';

it.each([
  ['https://github.com/acme/shop.git\n', 'acme/shop'],
  ['https://lin:secret@GitHub.com/acme/shop.js/', 'acme/shop.js'],
  ['git@github.com:acme/shop.git', 'acme/shop'],
  ['ssh://git@ssh.github.com:443/acme/shop', 'acme/shop'],
  ['https://github.com.evil.test/acme/shop.git', null],
  ['https://github.com@evil.test/acme/shop.git', null],
  ['git@evil.test:github.com/shop.git', null],
  ['https://github.com/acme/shop/tree/main', null],
  ['/srv/github.com/acme/shop.git', null],
])('reads %j as %j', (address, repository) => expect(gitHubRepositoryOf(address)).toBe(repository));
