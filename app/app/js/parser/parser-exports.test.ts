/** The exports of other finance applications. */

import { deflateRawSync } from "node:zlib";
import { expect, test } from "vitest";
import { extractMintZip, parseIntuitTransactions, parseMint } from "./parser-mint.ts";
import { parseMonarch } from "./parser-monarch.ts";
import { parseCsvLine } from "./parser-shared.ts";

const MINT_HEADER =
  "Date,Description,Original Description,Amount,Transaction Type,Category,Account Name,Labels,Notes";

// A closing quote ends its cell, so text right after it starts another: `"a"x,b` gives three
// cells, and a quoted cell at the end of the line leaves an empty one behind it. A quote inside an
// unquoted cell, as in `d"e`, is plain text.
test.each([
  ["", [""]],
  ["a,", ["a", ""]],
  ['"a"', ["a", ""]],
  ['"a"x,b', ["a", "x", "b"]],
  ['"a ""b"", c",d"e', ['a "b", c', 'd"e']],
])("splits %s", (line, cells) => expect(parseCsvLine(line)).toEqual(cells));

test("reads Mint rows with their labels, notes and accounts", () => {
  const lines = [
    "Exported yesterday",
    MINT_HEADER,
    '4/2/2023,Cafe,CAFE 1,"1,025.00",debit,Coffee,Checking,"tax, trip tax",Lunch',
    "2023-04-03,Refund,REFUND,-5,credit,Shopping,,,",
    "soon,Cafe,CAFE 1,25.00,debit,Coffee,Checking,,",
    "4/5/2023,Cafe,CAFE 1,$25.00,debit,Coffee,Checking,,",
  ];
  const reasons: string[] = [];
  const rows = parseMint(lines.join("\r"), undefined, ({ reason, lineNum }) =>
    reasons.push(`${lineNum} ${reason}`),
  );
  // The transaction type alone sets the sign: a debit of 1,025.00 becomes -1025, and a credit of
  // -5 becomes 5. An empty account cell falls back to "Mint".
  expect(rows).toEqual([
    {
      date: "2023-04-02",
      raw: "Cafe",
      amount: -1025,
      balance: 0,
      account: "Checking",
      tags: ["tax", "trip"],
      notes: "Lunch",
    },
    { date: "2023-04-03", raw: "Refund", amount: 5, balance: 0, account: "Mint" },
  ]);
  expect(reasons).toEqual(["5 bad-date", "6 missing-amount"]);
});

test("joins a note over several lines, but lets no stray quote swallow the rows after it", () => {
  const row = (day: number, notes: string) =>
    `4/${day}/2023,Cafe,CAFE,5,debit,X,Checking,,${notes}`;
  // The stray quote of day 2 could pair with the opening quote of day 4, which would lose day 3,
  // so all four days must come back.
  const lines = [
    MINT_HEADER,
    row(1, '"first\nsecond, third"'),
    row(2, '"stray'),
    row(3, ""),
    row(4, '"end"'),
  ];
  expect(parseMint(lines.join("\n")).map(({ date, notes }) => [date.slice(-2), notes])).toEqual([
    ["01", "first\nsecond, third"],
    ["02", "stray"],
    ["03", undefined],
    ["04", "end"],
  ]);
});

test("reads Monarch rows with their categories in Quibra's terms", () => {
  const rows = parseMonarch(
    [
      "Date,Merchant,Category,Account,Original Statement,Notes,Amount,Tags,Owner",
      "2026-05-01,Cafe,Groceries,Checking,CAFE 1,Lunch,-5.25,trip,Alex",
      '5/2/2026,Cafe,constructor,,,,"2,500.00",,',
    ].join("\n"),
    "Joint",
  );
  // The given name "Joint" wins over the account column. Plain objects inherit a member called
  // "constructor", so this category shows that the lookup finds only listed names.
  expect(rows).toEqual([
    {
      date: "2026-05-01",
      raw: "CAFE 1",
      amount: -5.25,
      balance: 0,
      account: "Joint",
      notes: "Lunch",
      tags: ["trip"],
      monarchCategory: "Groceries",
      sourceCategory: "Groceries",
      sourceSub: "Supermarket",
      owner: "Alex",
    },
    {
      date: "2026-05-02",
      raw: "Cafe",
      amount: 2500,
      balance: 0,
      account: "Joint",
      monarchCategory: "constructor",
    },
  ]);
});

test("reads Intuit records, with the accounts they refer to", () => {
  const reference = "urn:account:fdp::accountid:1";
  // The third record has no description and the last is no record, so neither gives a row. No
  // association of the second is an account reference, hence "Mint".
  const records = [
    {
      postedDate: "2023-04-12T00:00:00Z",
      amount: -5,
      description: " Cafe ",
      associations: [reference],
    },
    {
      transactionDate: "2023-04-13Z",
      amount: "12.50",
      merchant: "Acme",
      associations: [7, "urn:x"],
    },
    { postedDate: "2023-04-14", amount: 1 },
    null,
  ];
  const accounts = [{ id: reference, providerName: "Checking" }];
  expect(parseIntuitTransactions(records, accounts)).toEqual([
    { date: "2023-04-12", raw: "Cafe", amount: -5, balance: 0, account: "Checking" },
    { date: "2023-04-13", raw: "Acme", amount: 12.5, balance: 0, account: "Mint" },
  ]);
});

interface Entry {
  name: string;
  text: string;
  /**
   * 8 when left out. Any other number is only written into the header, and the text is stored
   * uncompressed.
   */
  method?: number;
  /** Sizes only behind the data, as programs write that make the archive while they send it. */
  isStreamed?: boolean;
}

/**
 * Writes local headers and data without a central directory, which is enough because `findEntries`
 * searches for signatures. The offsets must agree with those in `headerOf`; fields not written
 * stay zero.
 */
function zip(...entries: Entry[]): Uint8Array {
  return Buffer.concat(
    entries.map(({ name, text, method = 8, isStreamed = false }) => {
      const data = method === 8 ? deflateRawSync(text) : Buffer.from(text);
      const header = Buffer.alloc(30);
      header.write("PK\x03\x04", "latin1");
      header.writeUInt16LE(isStreamed ? 8 : 0, 6);
      header.writeUInt16LE(method, 8);
      header.writeUInt32LE(isStreamed ? 0 : data.length, 18);
      header.writeUInt32LE(isStreamed ? 0 : Buffer.byteLength(text), 22);
      // This counts characters, while the reader counts bytes, so names must be ASCII.
      header.writeUInt16LE(name.length, 26);
      return Buffer.concat([header, Buffer.from(name), data]);
    }),
  );
}

test("finds the Mint file or the Intuit records in an archive", async () => {
  // The folder and the capitals must not matter, as entries are matched by their lower-case base
  // name.
  const csv = { name: "Mint/Transactions.csv", text: `${MINT_HEADER}\r\n` };
  const part = (number: number) => ({
    name: `data/transactions_users_${number}.txt`,
    text: JSON.stringify([
      { postedDate: "2023-04-12", amount: number, description: `Part ${number}` },
    ]),
  });
  expect(await extractMintZip(zip(part(1), csv))).toEqual({ type: "mint-csv", text: csv.text });
  expect(await extractMintZip(zip({ ...csv, method: 0 }))).toEqual({
    type: "mint-csv",
    text: csv.text,
  });

  // Method 12 is unknown to the reader, so the CSV is passed over and the Intuit parts are used,
  // sorted by name although part 2 stands first.
  const intuit = await extractMintZip(zip(part(2), { ...csv, method: 12 }, part(1)));
  expect(intuit).toMatchObject({
    type: "intuit-json",
    transactions: [{ amount: 1 }, { amount: 2 }],
  });

  expect(await extractMintZip(Buffer.from(csv.text))).toBeNull();
});

// Each case fails at another step: the flag for missing sizes, inflating data that lost its last
// six bytes, and parsing broken JSON. All messages share their beginning.
test.each([
  ["without sizes", zip({ name: "transactions.csv", text: "Date", isStreamed: true })],
  ["cut short", zip({ name: "transactions.csv", text: "Date, Amount, Description" }).slice(0, -6)],
  ["without records", zip({ name: "transactions_users_1.txt", text: "[{" })],
])("says that an archive %s could not be read", async (_, archive) => {
  await expect(extractMintZip(archive)).rejects.toThrow("The archive could not be read");
});
