/** Payments as the phone app keeps them in CloudKit. */

import { fieldOf } from "../lib/records.ts";
import { decodeBplistStringArray, encodeBplistStringArray } from "./string-arrays.ts";

/** Times are ISO texts. A field that the record lacks is null. */
export interface CloudTransaction {
  uuid: string | null;
  date: string | null;
  raw: string | null;
  desc: string | null;
  amount: number | null;
  /** CloudKit has no balance of 0: it is written as null. */
  balance: number | null;
  account: string | null;
  cat: string | null;
  sub: string | null;
  tags: string[];
  type: string | null;
  needsReview: boolean;
  importedAt: string | null;
  modifiedAt: string | null;
  _ck_recordName?: string | undefined;
  /** The record's version. CloudKit refuses to save over a newer one. */
  _ck_changeTag?: string | undefined;
}

export interface CKRecord {
  recordType?: string;
  fields?: Record<string, { value?: unknown }>;
  recordName?: string;
  recordChangeTag?: string;
}

export const RECORD_TYPE = "CD_Transaction";

/** Throws if one of the record's times is not a number of milliseconds. */
export function mapCKRecordToTransaction(record: CKRecord): CloudTransaction {
  const read = (name: string) => fieldOf(record.fields?.[`CD_${name}`], "value") ?? null;
  return {
    uuid: asText(read("uuid")),
    date: asTime(read("date")),
    raw: asText(read("raw")),
    desc: asText(read("desc")),
    amount: asNumber(read("amount")),
    balance: asNumber(read("balance")),
    account: asText(read("account")),
    cat: asText(read("cat")),
    sub: asText(read("sub")),
    tags: decodeBplistStringArray(read("tags")),
    type: asText(read("type")),
    needsReview: read("needsReview") === 1,
    importedAt: asTime(read("importedAt")),
    modifiedAt: asTime(read("modifiedAt")),
    _ck_recordName: record.recordName,
    _ck_changeTag: record.recordChangeTag,
  };
}

/**
 * Without a name the record is a new one, and the change tag is left out. Throws if a date cannot be
 * read.
 */
export function mapTransactionToCKRecord(
  transaction: Partial<CloudTransaction>,
  recordName?: string | null,
  changeTag?: string | null,
): CKRecord {
  const { uuid, date, raw, desc, amount, balance, account, cat, sub, type } = transaction;
  const { tags, needsReview, importedAt } = transaction;
  const values = {
    uuid,
    date: milliseconds(date),
    raw: raw ?? "",
    desc: desc ?? "",
    amount: amount ?? 0,
    balance: balance || null,
    account: account ?? "",
    cat: cat ?? "",
    sub: sub ?? "",
    tags: encodeBplistStringArray(tags),
    type: type ?? "",
    needsReview: needsReview === true ? 1 : 0,
    importedAt: milliseconds(importedAt),
    modifiedAt: Date.now(),
  };
  const fields = Object.entries(values).map(([name, value]) => [`CD_${name}`, { value }]);
  return {
    recordType: RECORD_TYPE,
    fields: Object.fromEntries(fields),
    ...(recordName && { recordName, ...(changeTag && { recordChangeTag: changeTag }) }),
  };
}

function asText(value: unknown): string | null {
  return value === null ? null : String(value);
}

function asNumber(value: unknown): number | null {
  return value === null ? null : Number(value);
}

function asTime(value: unknown): string | null {
  if (value === null) return null;
  return new Date(typeof value === "number" ? value : Number.NaN).toISOString();
}

function milliseconds(date: string | null | undefined): number | null {
  if (!date) return null;
  const time = Date.parse(date);
  // CloudKit would store it as no date at all.
  if (Number.isNaN(time)) throw new RangeError(`Unreadable date: ${date}`);
  return time;
}
