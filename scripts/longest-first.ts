import { readFileSync } from 'node:fs';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/**
 * Vitest starts the largest files first. These take longer than their size suggests: if one of them started last, it
 * would still run when all others have ended. Those of the Work Folder start many programs, which is quick only while
 * their own process is still small.
 */
const LONG =
  /\/e2e\/(days-open|documents|full-disk|kept-views|random-walk|sign-in-and-out)|\/local-database-troubles\.test|\/src\/main\/work-folder\//;

export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification) => LONG.test(moduleId);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }

  /**
   * Deals the files out so that no part ends long before the others. Tests spend most of their time waiting, so the
   * number of `await`s shows how long a file takes.
   */
  override async shard(files: TestSpecification[]): Promise<TestSpecification[]> {
    const { index, count } = this.ctx.config.shard!;
    const weighed = files.map((file) => ({
      file,
      waits: readFileSync(file.moduleId, 'utf8').split('await ').length,
    }));
    // Each part runs in its own process, and all processes must get the same order.
    weighed.sort((a, b) => b.waits - a.waits || (a.file.moduleId < b.file.moduleId ? -1 : 1));
    return weighed.filter((_, at) => at % count === index - 1).map(({ file }) => file);
  }
}
