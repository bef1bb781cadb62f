import * as v from 'valibot';

/*
 * The schemas for the arguments of Folder Requests. A value of the wrong type is refused. If an argument has a default,
 * a missing value and null both become that default.
 */

/** A text for the operating system. It must not contain a NUL character, because the system would cut it off there. */
export const systemText = v.pipe(v.string(), v.excludes('\0'));

export const filledText = v.pipe(
  systemText,
  v.check((text) => text.trim() !== ''),
);

export const textOf = (fallback: string) => v.nullish(systemText, fallback);

export const yesOrNo = v.nullish(v.boolean(), false);

/**
 * A number outside the limits is replaced by the nearest one, so that a newer site with higher limits still works with
 * this build.
 */
export const wholeNumber = ({ fallback, least, most }: { fallback: number; least: number; most: number }) =>
  v.nullish(v.pipe(v.number(), v.integer(), v.toMinValue(least), v.toMaxValue(most)), fallback);

/** Whether a path begins at a root or a drive, by the rules of POSIX or Windows. */
export const isRootedPath = (path: string) => /^([/\\]|[a-z]:)/i.test(path);

/** A list of relative paths without "..", which therefore stay within the folder. */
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
