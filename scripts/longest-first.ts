import { BaseSequencer, type TestSpecification } from 'vitest/node';

/**
 * Vitest starts the largest files first. These take longer than their size tells: started last, one of them would run on
 * alone. Those of the Work Folder start many programs, which is quick only while their own process is still small.
 */
const LONG = /\/e2e\/random-walk|\/src\/main\/work-folder\//;

export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification) => LONG.test(moduleId);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}
