import { join } from 'node:path';
import { temporaryFolder } from './temporary-folder';

export const DISTRIBUTION = 'Ubuntu';

/**
 * Returns the path of a small `wsl.exe` whose distribution "Ubuntu" is this computer. It also lists a second one, in
 * which nothing can run. Like the real one, it prints its own messages in UTF-16, passes only the variables that WSLENV
 * names, and leaves its program running when it is killed.
 */
export function testWslProgram(home = temporaryFolder()): string {
  const script = `#!/bin/bash
say() { printf '%s\\r\\n' "$@" | iconv -f UTF-8 -t UTF-16LE; }
if [ "$*" = '--list --quiet' ]; then say ${DISTRIBUTION} 測試; exit 0; fi
if [ "$1 $2 $3" != '--distribution ${DISTRIBUTION} --exec' ]; then say 'There is no such distribution.'; exit 255; fi
shift 3
handed=()
for name in \${WSLENV//:/ } \${!GIT_AUTHOR_*} \${!GIT_COMMITTER_*} GIT_CONFIG_NOSYSTEM; do handed+=("$name=\${!name}"); done
cd /
env -i PATH="$PATH" HOME='${home}' "\${handed[@]}" "$@"
exit $?
`;
  return join(temporaryFolder({ 'wsl.exe': script }), 'wsl.exe');
}
