import * as v from 'valibot';
import { MOST_FILE_BYTES } from '../media-editor/asset/asset-upload-limits';
import { filledText, namesOf, systemText, textOf, wholeNumber, yesOrNo } from './argument-readers';
import { isGitHubRepository } from './github-repository';
import { uploadAddressShape } from './upload-address';

export const MOST_OUTPUT_CHARACTERS = 200_000;
export const MOST_BACKGROUND_SECONDS = 8 * 60 * 60;
export const MOST_SEARCH_MATCHES = 5_000;
export const MOST_UPLOAD_BYTES = MOST_FILE_BYTES;
export const MOST_RECORDING_SECONDS = 600;
/** A recording must not be too large for an upload. The longest one with the highest bit rate still fits. */
export const MOST_RECORDING_BYTES = MOST_UPLOAD_BYTES;
export const MOST_RECORDING_BITS = 2_500_000;
export const MOST_RECORDING_FRAMES = 30;
export const MOST_RECORDING_WIDTH = 1920;
export const MOST_RECORDING_HEIGHT = 1080;
/** The limit for a glob pattern or a regular expression. */
export const MOST_PATTERN_CHARACTERS = 1_000;

const pattern = v.nullish(v.pipe(v.string(), v.maxLength(MOST_PATTERN_CHARACTERS)), '');
/** Half of a surrogate pair would match half of an emoji, and replacing it would destroy the emoji. */
const wholeCharacters = v.pipe(
  v.string(),
  v.check((text) => !/\p{Cs}/u.test(text)),
);
const mostOutputCharacters = wholeNumber({ fallback: 30_000, least: 2, most: MOST_OUTPUT_CHARACTERS });
const repository = v.pipe(v.string(), v.check(isGitHubRepository));
/**
 * Sent in an HTTP header, so only visible ASCII characters are allowed. Without a token, git can only read public
 * repositories.
 */
const token = v.nullish(v.pipe(v.string(), v.regex(/^[!-~]*$/)), '');
/** The Coding Conversation to which a Background Command or a screen recording belongs. */
const ownerEntries = { conversation_id: filledText };
const upTo = (most: number) => wholeNumber({ fallback: most, least: 1, most });
const NO_SCREEN_NUMBER = 'screen is not a screen number.';

/**
 * The types of Folder Requests and their arguments, for both the site and the main process. Paths are relative to the
 * Work Folder, and characters are counted in UTF-16 code units.
 */
export const FOLDER_REQUEST_KINDS = {
  read_file: v.object({
    path: filledText,
    from_line: wholeNumber({ fallback: 1, least: 1, most: Number.MAX_SAFE_INTEGER }),
    most_lines: wholeNumber({ fallback: 2_000, least: 1, most: 100_000 }),
    most_characters: wholeNumber({ fallback: 100_000, least: 1, most: 1_000_000 }),
    most_line_characters: wholeNumber({ fallback: 2_000, least: 1, most: 100_000 }),
  }),
  edit_file: v.object({
    path: filledText,
    old_text: v.pipe(wholeCharacters, v.nonEmpty()),
    new_text: wholeCharacters,
    replace_all: yesOrNo,
  }),
  list_files: v.object({
    path: textOf('.'),
    pattern,
    recursive: yesOrNo,
    most_entries: wholeNumber({ fallback: 1_000, least: 1, most: 10_000 }),
  }),
  search_files: v.object({
    query: v.pipe(v.string(), v.nonEmpty()),
    regex: yesOrNo,
    path: textOf('.'),
    pattern,
    most_matches: wholeNumber({ fallback: 500, least: 1, most: MOST_SEARCH_MATCHES }),
    most_line_characters: wholeNumber({ fallback: 500, least: 1, most: 10_000 }),
    most_seconds: wholeNumber({ fallback: 45, least: 1, most: 120 }),
  }),
  read_instructions: v.object({
    files: namesOf('files'),
    most_characters: wholeNumber({ fallback: 40_000, least: 1, most: 1_000_000 }),
    skill_folders: namesOf('skill_folders'),
    most_skills: wholeNumber({ fallback: 100, least: 0, most: 1_000 }),
    most_description_characters: wholeNumber({ fallback: 1_024, least: 0, most: 10_000 }),
  }),
  upload_asset: v.object({
    path: filledText,
    most_bytes: wholeNumber({ fallback: MOST_UPLOAD_BYTES, least: 1, most: MOST_UPLOAD_BYTES }),
    upload: uploadAddressShape,
  }),
  git_clone: v.object({ repository, directory: v.pipe(textOf(''), v.trim()), token }),
  git_push: v.object({ repository, branch: v.pipe(filledText, v.trim()), folder: textOf('.'), token }),
  make_branch: v.object({ name: v.pipe(systemText, v.regex(/^[^-]/)) }),
  run_command: v.object({
    command: filledText,
    folder: textOf('.'),
    seconds: wholeNumber({ fallback: 120, least: 1, most: 600 }),
    most_output_characters: mostOutputCharacters,
  }),
  start_background: v.object({
    ...ownerEntries,
    command: filledText,
    folder: textOf('.'),
    most_seconds: wholeNumber({ fallback: MOST_BACKGROUND_SECONDS, least: 1, most: MOST_BACKGROUND_SECONDS }),
    most_at_once: wholeNumber({ fallback: 3, least: 1, most: 3 }),
    most_output_characters: mostOutputCharacters,
  }),
  read_background: v.object({
    ...ownerEntries,
    command_id: filledText,
    most_output_characters: mostOutputCharacters,
  }),
  stop_background: v.union([
    v.object({ ...ownerEntries, all: v.literal(true) }),
    v.object({ ...ownerEntries, command_id: filledText }),
  ]),
  list_windows: v.fallback(v.object({}), {}),
  start_recording: v.pipe(
    v.object({
      ...ownerEntries,
      subtask_id: filledText,
      /** The numbers of screens and ids of windows are those from `list_windows`. */
      screen: v.nullish(
        v.pipe(v.number(NO_SCREEN_NUMBER), v.integer(NO_SCREEN_NUMBER), v.minValue(1, NO_SCREEN_NUMBER)),
        null,
      ),
      window: v.nullish(
        v.pipe(v.string(), v.startsWith('window:', 'window is not a window source id.')),
        null,
      ),
      path: v.pipe(filledText, v.regex(/[^/\\]\.mp4$/i, 'path is no .mp4 file.')),
      most_seconds: upTo(MOST_RECORDING_SECONDS),
      most_bytes: upTo(MOST_RECORDING_BYTES),
      frames: upTo(MOST_RECORDING_FRAMES),
      bits: upTo(MOST_RECORDING_BITS),
      most_width: upTo(MOST_RECORDING_WIDTH),
      most_height: upTo(MOST_RECORDING_HEIGHT),
    }),
    v.check(
      ({ screen, window }) => (screen === null) !== (window === null),
      'Name exactly one of screen and window.',
    ),
  ),
  /** Without `subtask_id`, any running recording of the conversation is stopped. */
  stop_recording: v.object({ ...ownerEntries, subtask_id: v.nullish(filledText, null) }),
};

export type FolderKindWord = keyof typeof FOLDER_REQUEST_KINDS;

/** The arguments as the site sends them. */
export type FolderArguments<Word extends FolderKindWord> = v.InferInput<(typeof FOLDER_REQUEST_KINDS)[Word]>;

/** The arguments after parsing, with their defaults filled in. */
export type FolderInput<Word extends FolderKindWord> = v.InferOutput<(typeof FOLDER_REQUEST_KINDS)[Word]>;
