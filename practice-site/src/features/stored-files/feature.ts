/*
 * Answers a GET for a stored file, which is found by its id; the name plays no part.
 */
import { defineFeature } from '../../kit/feature';
import { fileResponse } from '../../kit/file-response';
import { STORED_FILES_PATH } from '../../kit/file-store';
import { openRoute } from '../../kit/serve';

export default defineFeature({
  routes: [
    openRoute('GET', `${STORED_FILES_PATH}/:id/:name`, ({ params, headers }, site) =>
      fileResponse(site, params.id, headers),
    ),
  ],
});
