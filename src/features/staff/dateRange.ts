/** Two days in China, such as "2026-03-09". Both belong to the range. */
export interface DateRange {
  first: string;
  last: string;
}
