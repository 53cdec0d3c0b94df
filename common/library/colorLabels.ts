/** The labels that files can be marked with, in the order in which they are offered. The id 0 stands for no label. */
export const COLOR_LABELS = [
  { id: 1, name: 'Red', color: '#ef4444', key: 'Q', messageKey: 'color.red' },
  { id: 2, name: 'Yellow', color: '#eab308', key: 'W', messageKey: 'color.yellow' },
  { id: 3, name: 'Green', color: '#22c55e', key: 'E', messageKey: 'color.green' },
  { id: 4, name: 'Blue', color: '#3b82f6', key: 'R', messageKey: 'color.blue' },
  { id: 5, name: 'Purple', color: '#a855f7', key: 'T', messageKey: 'color.purple' },
] as const;
