/** Fields that hold undefined count as left out when one record is laid over another. */
export const withoutAbsent = <Value extends object>(record: Value): Value =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Value
