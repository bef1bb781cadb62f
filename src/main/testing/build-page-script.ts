import { join } from 'node:path';
import { build, type Rolldown } from 'vite';

/** Builds a script that the stand-in runs in its pages, from its source in `src/preload`. */
export async function buildPageScript(entry: string): Promise<string> {
  const built = (await build({
    configFile: false,
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    ssr: { noExternal: true },
    build: {
      ssr: join(import.meta.dirname, '../../preload', entry),
      write: false,
      minify: false,
      rolldownOptions: { output: { format: 'cjs', codeSplitting: false } },
    },
  })) as Rolldown.RolldownOutput;
  return built.output[0].code;
}
