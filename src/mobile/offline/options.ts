/** What a control says of the time for which its rows are kept on the device. */
export interface CacheOptions {
  id: string;
  cacheMode?: string;
  cacheGlobal?: boolean;
  cacheDateTimeField?: string;
  isgrid?: boolean;
  remoteName?: string;
  tableName?: string;
}
