import { defineFeature } from '../../kit/feature';
import { ownRows } from '../../kit/sync-stream';

export default defineFeature({
  streams: {
    my_work_folders: { isDefault: true, rows: ownRows('work_folders', 'user_id') },
    my_computers: { isDefault: true, rows: ownRows('computers', 'user_id') },
  },
});
