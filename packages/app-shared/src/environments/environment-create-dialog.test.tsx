/*
 * Runs the dialog in a whole app against a simulated site, and checks both what the user sees and
 * which requests the site received. `openDialog` mounts it with mocked folder functions and
 * registers the computer that those functions name. The tests then work through the test ids that
 * `part` builds, and read the create requests back with `sent`. Because `make` and `pick` are
 * mocks, a test can tell a newly made folder from a picked one, and can let a single call fail or
 * be refused.
 */
import { gitHubEndpoints } from '@velmora/core/ai-agent/environments/github-accounts';
import { createEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/create-environment-endpoint';
import type { FolderPicking } from '@velmora/core/platform/folder-picking';
import { reportComputerEndpoint } from '@velmora/core/work-folder/computer-endpoints';
import { call } from '@velmora/core/http/endpoint';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useWorkspaceConnectivity } from '../layout/use-workspace-connectivity';
import { EnvironmentCreateDialog } from './environment-create-dialog';

const REPOSITORY = 'harbour-books/shop';
const part = (name: string) => page.getByTestId(`environment-create-${name}`);
const folderAt = (path: string) => ({ computerKey: 'desk', path, name: 'shop' });

/**
 * `options` are spread last, so a test replaces whole entries and does not merge them. For
 * example, `platform: {}` removes the folder picking altogether.
 */
async function openDialog(options: Partial<OpenAppOptions> = {}) {
  const onCreated = vi.fn();
  const folderPicking = {
    // Two distributions beside the computer itself and the cloud give the four places that the
    // first test reads.
    distributions: async () => ['Ubuntu', 'Debian'],
    pick: vi.fn<FolderPicking['pick']>(async () => folderAt('/home/lin/shop')),
    make: vi.fn<FolderPicking['make']>(async (name, place) => ({
      ...folderAt(`/home/lin/Velmora/${name}`),
      ...place,
    })),
    defaultFolder: async () => null,
  };
  // A component, because the connectivity is read with a hook. `online` therefore follows a later
  // `setOnline(false)` while the dialog stays open.
  const Dialog = () => (
    <EnvironmentCreateDialog
      online={useWorkspaceConnectivity().online}
      onCreated={onCreated}
      onClose={() => {}}
    />
  );
  const opened = await openApp({ app: Dialog, seed: ['gitHub'], platform: { folderPicking }, ...options });
  // The key must be the same as in `folderAt`, because the create requests name the computer by
  // the `computerKey` of their folder.
  await call(opened.http, reportComputerEndpoint, {
    body: { key: 'desk', name: '桌機', platform: 'windows', kinds: [], abilities: [], browser_kinds: [] },
  });
  // A function, so that each call reads the requests received up to then and `expect.poll` can
  // wait for one.
  const sent = async () => (await opened.site.askedFor(createEnvironmentEndpoint)).map(({ body }) => body);
  return { ...opened, ...folderPicking, onCreated, sent };
}

async function pickAccount(name = 'yijun-lin') {
  await part('github-account').click();
  await page.getByRole('option', { name }).click();
}

test('a folder is created once in the picked distribution, with the picked repository', async () => {
  const { site, make, sent, onCreated } = await openDialog();
  await expect
    .element(page.getByRole('radiogroup'))
    .toHaveTextContent('這台電腦這台電腦（WSL：Ubuntu）這台電腦（WSL：Debian）雲端');
  // The script is typed for the cloud and the place is changed afterwards. The exact comparison at
  // the end shows that no script is sent for a folder on the computer.
  await part('place-cloud').click();
  await page.getByTestId('environment-setup-script').fill('npm ci');
  await part('place-wsl:Debian').click();
  await pickAccount();
  await page.getByRole('button', { name: REPOSITORY }).click();
  await expectAccessible();
  // Three spaces are not a name, so the button must stay disabled although the field has text.
  await part('name').fill('   ');
  await expect.element(part('submit')).toBeDisabled();

  // The answer is held back so that the second Enter arrives while the first creation is still
  // running. Without the hold, the first one could finish before the label 建立中… is checked.
  const held = await site.hold(createEnvironmentEndpoint);
  await part('name').fill(' 書店 ');
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(part('submit')).toHaveTextContent('建立中…');
  await held.release();
  // The name was typed as ' 書店 ' and arrives without the spaces around it.
  await expect.poll(() => onCreated.mock.calls).toMatchObject([[{ name: '書店', clone_state: 'cloning' }]]);
  expect(make).toHaveBeenCalledOnce();
  // `toEqual` on the whole list proves two things: the two Enters caused one request, and that
  // request has no further fields with a value.
  expect(await sent()).toEqual([
    {
      name: '書店',
      computer_key: 'desk',
      path: '/home/lin/Velmora/書店',
      wsl_distribution: 'Debian',
      made_folder: true,
      github_credential_id: 'github-lin',
      github_repository: REPOSITORY,
    },
  ]);
});

test('a picked folder shows where it is, and nothing is cloned into it', async () => {
  const { pick, make, sent, asked } = await openDialog();
  await pickAccount();
  await page.getByRole('button', { name: REPOSITORY }).click();
  // A picked repository counts as unsaved, so Escape asks a question first. The answer `false`
  // keeps the dialog open for the steps that follow.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => asked).toHaveLength(1);
  asked.pop()!.answer(false);
  await part('pick-folder').click();
  await expect.element(part('folder')).toHaveTextContent('/home/lin/shop');
  // Going to the cloud and back drops the picked folder, so it has to be picked again below.
  await part('place-cloud').click();
  await part('place-this-computer').click();
  await expect.element(part('folder')).not.toBeInTheDocument();

  await part('pick-folder').click();
  // Applies to the next pick alone. The refusal must show an error but keep the folder of the pick
  // before it, which is why GitHub stays off and the request still has `/home/lin/shop`.
  pick.mockResolvedValueOnce({ refusal: '這個資料夾在 WSL 裡。' });
  await part('pick-folder').click();
  await expect.element(part('path-error')).toHaveTextContent('在 WSL 裡');
  await expect.element(part('github-off')).toBeVisible();
  await expect.element(part('github-account')).toBeDisabled();

  await part('name').fill('書店');
  await part('submit').click();
  await expect.poll(sent).toMatchObject([{ name: '書店', computer_key: 'desk', path: '/home/lin/shop' }]);
  expect(make).not.toHaveBeenCalled();
});

test('each error is shown at its field, and offline nothing is created', async () => {
  const { site, make, sent, expectError } = await openDialog();
  await part('name').fill('書店');
  // The folder is made before the request is sent. When making it fails, the site must not be
  // asked for anything.
  make.mockRejectedValueOnce(new Error('disk full'));
  await part('submit').click();
  await expect.element(part('error')).toHaveTextContent('無法在這台電腦建立新的資料夾');
  expect(await sent()).toEqual([]);

  // The first row has errors for two fields, and the one at the name is shown. A `computer_key`
  // error has no field of its own, so alone it goes to the line of the form. The 403 shows the
  // words of the site, but the 500 shows the dialog's own words instead of 'Server Error'.
  for (const [answer, line, words] of [
    [
      { status: 422, body: { errors: { computer_key: ['不認得電腦'], name: ['名稱重複'] } } },
      'name-error',
      '名稱重複',
    ],
    [{ status: 422, body: { errors: { computer_key: ['不認得電腦'] } } }, 'error', '不認得電腦'],
    [{ status: 403, body: { message: '方案不夠' } }, 'error', '方案不夠'],
    [{ status: 500, body: { message: 'Server Error' } }, 'error', '沒有建立環境，請再試一次。'],
  ] as const) {
    await site.disturb({ path: createEnvironmentEndpoint.path, times: 1, answer });
    await part('submit').click();
    await expect.element(part(line)).toHaveTextContent(words);
    // Exactly one alert means that the error of the round before has gone.
    await expect.element(page.getByRole('dialog').getByRole('alert')).toHaveLength(1);
  }

  await expectError(/Error creating the environment/);

  // The submits above have called `make`, so its calls must be forgotten before the last check can
  // mean anything.
  make.mockClear();
  setOnline(false);
  await expect.element(part('submit')).toBeDisabled();
  // Enter in the field is the second way to submit, besides the disabled button.
  await part('name').click();
  await userEvent.keyboard('{Enter}');
  expect(make).not.toHaveBeenCalled();
});

test('without this computer only the cloud is offered, and more repositories are read when the list scrolls', async () => {
  // The first read brings 30 of the 40, so `lin/site-39` can be clicked only after a second read.
  const gitHubRepositories = Array.from({ length: 40 }, (_, at) => ({
    id: `lin/site-${at}`,
    isPrivate: false,
    logins: ['yijun-lin'],
    commits: [],
  }));
  const credentials = [
    {
      id: 'old',
      ownerId: 'lin',
      projectId: null,
      type: 'github',
      name: 'old-lin',
      login: 'old-lin',
      data: {},
      status: 'reconnect_needed' as const,
    },
  ];
  const { sent, site } = await openDialog({ platform: {}, data: { gitHubRepositories, credentials } });
  await pickAccount();
  await expect.element(page.getByRole('radiogroup')).not.toBeInTheDocument();
  await expect.poll(() => part('repository').elements()).toHaveLength(30);
  // Set after the first 30 are shown, so that it hits the read that the scrolling starts. The
  // scroll position is far beyond the end, and the browser limits it to the end of the list.
  await site.disturb({ path: gitHubEndpoints.repositories.path, answer: { status: 500 }, times: 1 });
  (await part('repositories').findElement()).scrollTo(0, 10_000);
  await page.getByRole('button', { name: '再試一次' }).click();
  await page.getByRole('button', { name: 'lin/site-39' }).click();

  await pickAccount('old-lin（需要重新連結）');
  await expect.element(part('repositories-refused')).toHaveTextContent('需要重新連結');
  await page.getByTestId('environment-setup-script').fill(' \n');
  await page.getByTestId('environment-variables').fill('A=1');
  await part('name').fill('雲');
  // An account without a repository is not enough. `sent` holds a single body at the end, so this
  // submit sent nothing.
  await part('submit').click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('請選一個儲存庫');
  await pickAccount('不從 GitHub 開始');
  await part('submit').click();
  await expect.poll(sent).toMatchObject([{ name: '雲', environment_variables: 'A=1' }]);
});

test('a person without an account is sent to 憑證', async () => {
  // The empty seed leaves out the GitHub account, and the `settings` app gives the link a page to
  // arrive at.
  const { path } = await openDialog({ seed: [], apps: { settings: () => <main /> } });
  await page.getByRole('link', { name: '前往「憑證」' }).click();
  await expect.poll(path).toBe('/settings/credentials');
});
