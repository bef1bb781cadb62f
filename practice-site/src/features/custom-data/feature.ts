import { defineFeature } from '../../kit/feature';

export default defineFeature({
  streams: {
    table_change_marks: {
      isDefault: true,
      rows: ({ tables }) => ({ custom_table_change_marks: tables.custom_table_change_marks.all() }),
    },
  },
});
