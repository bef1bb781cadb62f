import * as v from 'valibot';

/*
 * The schemas that the arguments of Folder Requests are made of. A value of the wrong type is refused; a missing value
 * and null both take the default.
 */

/** A text that goes to the operating system, which ends every text at a NUL character. */
export const systemText = v.pipe(v.string(), v.excludes('\0'));

export const filledText = v.pipe(
  systemText,
  v.check((text) => text.trim() !== ''),
);

export const textOf = (fallback: string) => v.nullish(systemText, fallback);

export const yesOrNo = v.nullish(v.boolean(), false);

/** A number outside the bounds takes the nearest one, so a newer site that allows more still works with this build. */
export const wholeNumber = ({ fallback, least, most }: { fallback: number; least: number; most: number }) =>
  v.nullish(v.pipe(v.number(), v.integer(), v.toMinValue(least), v.toMaxValue(most)), fallback);

/** Whether a path starts at a root or a drive, by the rules of POSIX or of Windows. */
export const isRootedPath = (path: string) => /^([/\\]|[a-z]:)/i.test(path);

/** A list of paths that stay inside the folder by their spelling alone. */
export const namesOf = (what: string) =>
  v.nullish(
    v.array(
      v.pipe(
        filledText,
        v.check(
          (name) => !isRootedPath(name) && !name.split(/[/\\]/).includes('..'),
          `${what} names a path outside the folder.`,
        ),
      ),
      `${what} is not a list of names.`,
    ),
    [],
  );
