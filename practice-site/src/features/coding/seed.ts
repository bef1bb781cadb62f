/*
 * Plants the coding examples: a cloud environment, a conversation without a sandbox, and one whose
 * sandbox sleeps over uncommitted work. The environment comes first, because the conversations
 * refer to its id and `freshFolder` looks up its repository. The sandbox folder starts from that
 * repository's last commit and is then edited, so the differences come from real committed files.
 * The command records tell the same story, from the old threshold to a passing test.
 */
import type { Seed } from '../../kit/feature';
import type { Site } from '../../kit/site';
import { plantConversation, SEEDED_PERSON } from '../ai-agent/seed/plant-conversation';
import { addEnvironment, CLOUD_PLACE } from '../environments/add-environment';
import { SEEDED_GITHUB } from '../github/seed';
import { NOT_ENDED } from './command-records';
import type { CommandRecordRow } from './rows';
import { freshFolder } from './sandbox/sandbox-life';

export const SEEDED_CODING = {
  /** A Cloud Environment that was cloned from the seeded repository. */
  environment: 'c0d10000-0000-4000-8000-000000000001',
  /** A conversation whose sandbox sleeps, and holds changes of every kind. */
  shipping: 'c0d10000-0000-4000-8000-000000000002',
  /** A conversation that has no sandbox yet. */
  question: 'c0d10000-0000-4000-8000-000000000003',
} as const;

/**
 * Minutes before now, so three hours. The times of the shipping conversation, its setup and its
 * commands are counted from here and have to move together.
 */
const AGO = 180;
const SETUP_SCRIPT = 'npm install';

/**
 * `freshFolder` reads the seeded repository's commits, so those rows must exist before `plant`
 * runs.
 */
export const codingSeed: Seed = {
  needs: ['gitHub'],
  plant(site) {
    const environment = addEnvironment(
      site,
      {
        ...CLOUD_PLACE,
        id: SEEDED_CODING.environment,
        user_id: SEEDED_PERSON,
        name: '書店網站',
        allow_writes: 1,
        github_credential_id: SEEDED_GITHUB.accountId,
        clone_state: 'done',
      },
      {
        repository: SEEDED_GITHUB.repository,
        setupScript: SETUP_SCRIPT,
        environmentVariables: 'NODE_ENV=development',
      },
    );
    const coding = { mode: 'task', is_coding: 1, work_folder_id: environment.id };

    plantConversation(site, { ...coding, id: SEEDED_CODING.question, title: '網站要怎麼部署' }, [
      { ago: 60 * 26, asks: '這種只有幾個檔案的網站，通常怎麼部署？' },
      { ago: 60 * 26 - 1, says: '放到任何靜態網站的主機就可以。要我先看看專案裡有什麼嗎？' },
    ]);
    plantConversation(site, { ...coding, id: SEEDED_CODING.shipping, title: '免運門檻改成 800 元' }, [
      { ago: AGO + 10, asks: '免運的門檻改成 800 元，退換貨的說明改放到常見問題裡。' },
      { ago: AGO, says: '改好了，測試也通過了。請在「變更」裡看過再 Commit。' },
    ]);

    const folder = freshFolder(site, SEEDED_CODING.shipping, environment);
    // Leaving this file out of `kept` makes it a deleted one when compared with the commit.
    const { '文件/退換貨 說明.md': _, ...kept } = folder.files;
    // `replace` with a string changes the first "1000" alone. If the commit lacks one of the two
    // shipping files, planting throws here. The "\0" in the icon makes `isBinary` true for it.
    const files = {
      ...kept,
      'src/shipping.js': kept['src/shipping.js']!.replace('1000', '800'),
      'src/shipping.test.js': kept['src/shipping.test.js']!.replace('1000', '800'),
      'icon.png': '\u0089PNG\0',
      '文件/常見問題.md':
        '# 常見問題\n\n收到書之後七天內可以退換，請保持書況完整並附上發票；簽名書、預購的限量版本，以及已經拆封的影音商品，除非本身有瑕疵，否則恕不退換。\n',
    };
    // With `ranScript` equal to the environment's script, the next step wakes this sandbox without
    // running the setup again.
    site.tables.sandboxFolders.put({ ...folder, files, ranScript: SETUP_SCRIPT });
    site.tables.conversationSandboxes.put({
      id: folder.id,
      state: 'sleeping',
      setup_run: {
        state: 'done',
        label: '完成',
        exit_code: 0,
        output: '+ npm install\nup to date in 412ms',
        started_at: site.ago(AGO + 9),
        ended_at: site.ago(AGO + 8.9),
      },
    });
    plantRecords(site);
  },
};

function plantRecords(site: Site): void {
  // Each command takes 0.1 minutes, so six seconds: `record(8, …)` starts 188 minutes ago and ends
  // 187.9 minutes ago. `more` is spread last, so it can override any default, such as the folder
  // or the state.
  const record = (ago: number, command: string, more: Partial<CommandRecordRow>) =>
    site.tables.commandRecords.add({
      ...NOT_ENDED,
      conversationId: SEEDED_CODING.shipping,
      kind: 'run',
      command,
      folder: '.',
      state: 'ended',
      started_at: site.ago(AGO + ago),
      ended_at: site.ago(AGO + ago - 0.1),
      ...more,
    });
  record(8, 'grep -rn FREE_FROM .', {
    folder: 'src',
    exit_code: 0,
    output: './shipping.js:2:const FREE_FROM = 1000;\n',
  });
  record(6, 'npm test', {
    exit_code: 1,
    output: '✖ 滿額免運\n  AssertionError: 80 == 0\nℹ pass 0\nℹ fail 1\n',
  });
  // Recorded as stopped, which fits a sleeping sandbox. It sets no exit code, so the one from
  // `NOT_ENDED` stays.
  record(4, 'node --test --watch', {
    kind: 'background',
    command_id: 'watch',
    state: 'stopped',
    output: '✔ 滿額免運\n',
  });
  record(2, 'npm test', { exit_code: 0, output: '✔ 滿額免運\nℹ pass 1\nℹ fail 0\n' });
}
