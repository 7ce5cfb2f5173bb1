/** Small statements, laid out as banks and card issuers export them, and what stands in them. */

export interface SampleStatement {
  /**
   * Fills `$layout` in the test titles, so a failing sample is named by it. It is never passed to
   * `parseCSV`, and rewording it changes no result. The words after the country and kind tell
   * which traits the sample is there to cover, and these must survive an edit of the text. For
   * example, "days below 13" in the United Kingdom sample means that no date there shows by itself
   * which number is the day. A payment on the 15th would settle the order from the file alone, and
   * the sample would no longer depend on its region.
   */
  layout: string;
  /**
   * Handed to `parseCSV` as its third argument; left out, the parser gets `undefined`. It matters
   * where the dates can be read both ways: with "en-GB", 07/12/2026 has to come out as 2026-12-07,
   * not as the 12th of July. In the French sample 15/01/2024 can only be day first, so the file
   * itself agrees with the region. The OFX, Mint and Monarch readers are not given a region, so
   * setting one on those samples would have no effect. The test of accounts and formats ignores
   * this field, so the expected formats have to hold without it.
   */
  region?: string;
  /**
   * The whole file as one string, with "\n" between lines and none at the end, because the test
   * derives a second version from it by turning each "\n" into "\r\n" and adding a last one. Lines
   * start at the left margin since indentation would become part of the first cell. Blank lines,
   * lines above the header and the break inside the quoted Mint note belong to the layout being
   * tested. Lines that are no payment give no row: the opening balance of 01/01/2024 has an empty
   * amount and is absent from the expected rows, while ",#1234 SEATTLE,," lengthens the
   * description before it.
   */
  text: string;
  /** Date, amount and description of each payment. */
  rows: [date: string, amount: number, raw: string][];
}

/**
 * Expected amounts have one sign convention whatever the file uses: money spent is negative. A
 * card file that lists a purchase as 170.45 and a payment as -1120.05 must give -170.45 and
 * 1120.05, and a debit column holding 54.43 gives -54.43. Number styles are evened out as well, so
 * "-1.234,56" becomes -1234.56. Where the description is empty another cell stands in, such as
 * "1041" for the cheque or "Interest added" for the interest. Rows are compared in file order,
 * newest first or not. A new entry also needs its format in the inline snapshot of the parser
 * test, at the same position.
 */
export const SAMPLE_STATEMENTS: SampleStatement[] = [
  {
    layout: "United States, card: signed amounts and a type",
    text: `Transaction Date,Post Date,Description,Category,Type,Amount,Memo
04/09/2024,04/10/2024,AUTOMATIC PAYMENT - THANK,,Payment,123.45,
04/03/2024,04/05/2024,TOTAL WINE & MORE,Shopping,Sale,-31.20,
04/02/2024,04/03/2024,"COSTCO, WHSE #01234",Shopping,Sale,-4.56,`,
    rows: [
      ["2024-04-09", 123.45, "AUTOMATIC PAYMENT - THANK"],
      ["2024-04-03", -31.2, "TOTAL WINE & MORE"],
      ["2024-04-02", -4.56, "COSTCO, WHSE #01234"],
    ],
  },
  {
    layout: "United States, card: purchases are positive",
    text: `Date,Description,Amount
11/25/2024,THE HOME DEPOT #4702,170.45
11/20/2024,7-ELEVEN 32117,9.81
11/14/2024,MOBILE PAYMENT - THANK YOU,-1120.05`,
    rows: [
      ["2024-11-25", -170.45, "THE HOME DEPOT #4702"],
      ["2024-11-20", -9.81, "7-ELEVEN 32117"],
      ["2024-11-14", 1120.05, "MOBILE PAYMENT - THANK YOU"],
    ],
  },
  {
    layout: "United States, account: a summary above, totals between, descriptions over two lines",
    text: `Description,,Summary Amt.
Beginning balance as of 01/01/2024,,"1,000.00"
Total credits,,"2,000.00"

Date,Description,Amount,Running Bal.
01/01/2024,Beginning balance as of 01/01/2024,,"1,000.00"
01/02/2024,"COFFEE SHOP","-4.50","995.50"
,#1234 SEATTLE,,
01/03/2024,"ACME PAYROLL","2,000.00","2,995.50"
01/05/2024,"CHASE CREDIT CRD AUTOPAY","-95.50","2,900.00"
01/09/2024,"RENT","-1,900.00","1,000.00"`,
    rows: [
      ["2024-01-02", -4.5, "COFFEE SHOP #1234 SEATTLE"],
      ["2024-01-03", 2000, "ACME PAYROLL"],
      ["2024-01-05", -95.5, "CHASE CREDIT CRD AUTOPAY"],
      ["2024-01-09", -1900, "RENT"],
    ],
  },
  {
    layout: "United States, account: no header line, a cheque without a text",
    text: `"01/15/2024","-45.00","*","","ELECTRIC CO"
"01/12/2024","-120.00","*","1041",""
"01/10/2024","1500.00","*","","ACME INC PAYROLL"`,
    rows: [
      ["2024-01-15", -45, "ELECTRIC CO"],
      ["2024-01-12", -120, "1041"],
      ["2024-01-10", 1500, "ACME INC PAYROLL"],
    ],
  },
  {
    layout: "Canada, card: days without separators",
    region: "en-CA",
    text: `Following data is valid as of 20261105

Item #,Card #,Transaction Date,Posting Date,Transaction Amount,Description
1,'5510********1234',20261005,20261006,57.56,LOBLAWS 1029 TORONTO ON
2,'5510********1234',20261029,20261030,9.28,A&W #1187 TORONTO ON`,
    rows: [
      ["2026-10-05", -57.56, "LOBLAWS 1029 TORONTO ON"],
      ["2026-10-29", -9.28, "A&W #1187 TORONTO ON"],
    ],
  },
  {
    layout: "United Kingdom, account: debits and credits, newest first, days below 13",
    region: "en-GB",
    text: `Transaction Date,Transaction Type,Sort Code,Account Number,Transaction Description,Debit Amount,Credit Amount,Balance,
07/12/2026,DEB,'11-02-33,01234567,H&M,54.43,,3658.80
05/12/2026,FPI,'11-02-33,01234567,J SMITH,,250.00,3713.23
04/12/2026,DEB,'11-02-33,01234567,SAINSBURY'S S/MKTS,20.62,,3463.23
03/12/2026,DD,'11-02-33,01234567,WATER,38.20,,3483.85`,
    rows: [
      ["2026-12-07", -54.43, "H&M"],
      ["2026-12-05", 250, "J SMITH"],
      ["2026-12-04", -20.62, "SAINSBURY'S S/MKTS"],
      ["2026-12-03", -38.2, "WATER"],
    ],
  },
  {
    layout:
      "United Kingdom, account: lines above the header, months by name, a type without a text",
    text: `"Account Name:","FlexDirect ****12345"
"Account Balance:","£2,940.00"

"Date","Transaction type","Description","Paid out","Paid in","Balance"
"01 Sep 2026","Visa purchase","TESCO STORES 3297","£12.34","","£1,000.00"
"03 Sep 2026","Interest added","","","£2.10","£1,002.10"`,
    rows: [
      ["2026-09-01", -12.34, "TESCO STORES 3297"],
      ["2026-09-03", 2.1, "Interest added"],
    ],
  },
  {
    layout: "Germany: semicolons, decimal commas, points between thousands and in dates",
    region: "de-DE",
    text: `Date;Payee;Reference;Amount;Balance
31.01.2024;Wohnbau Nord eG;Miete Wohnung 14, inkl. NK;-1.234,56;2.000,00
05.01.2024;REWE SAGT DANKE;;-52,50;3.234,56
02.01.2024;Stadtwerke Kiel;Abschlag;-128,00;3.287,06`,
    rows: [
      ["2024-01-31", -1234.56, "Wohnbau Nord eG Miete Wohnung 14, inkl. NK"],
      ["2024-01-05", -52.5, "REWE SAGT DANKE"],
      ["2024-01-02", -128, "Stadtwerke Kiel Abschlag"],
    ],
  },
  {
    layout: "France: blanks between thousands, first days below 13",
    region: "fr-FR",
    text: `Date;Description;Amount
02/01/2024;SALAIRE ATELIERS MOREAU;2 148,62
05/01/2024;CARTE BOULANGERIE;-4,20
11/01/2024;PRLV EDF;-74,31
15/01/2024;VIREMENT LOYER;-1 050,00`,
    rows: [
      ["2024-01-02", 2148.62, "SALAIRE ATELIERS MOREAU"],
      ["2024-01-05", -4.2, "CARTE BOULANGERIE"],
      ["2024-01-11", -74.31, "PRLV EDF"],
      ["2024-01-15", -1050, "VIREMENT LOYER"],
    ],
  },
  {
    layout: "Brazil, card: purchases are positive, and no header names the description",
    region: "pt-BR",
    text: `date,title,amount
2024-04-14,Drogasil 1542,27.59
2024-04-12,Pagamento recebido,-1200.00
2024-04-11,Uber *Trip,18.90
2024-04-10,Padaria Estrela,12.00
2024-04-08,Netflix.com,39.90
2024-04-06,Posto Ipiranga,150.00`,
    rows: [
      ["2024-04-14", -27.59, "Drogasil 1542"],
      ["2024-04-12", 1200, "Pagamento recebido"],
      ["2024-04-11", -18.9, "Uber *Trip"],
      ["2024-04-10", -12, "Padaria Estrela"],
      ["2024-04-08", -39.9, "Netflix.com"],
      ["2024-04-06", -150, "Posto Ipiranga"],
    ],
  },
  {
    layout: "Australia, account: no header line, a running balance, newest first",
    region: "en-AU",
    text: `11/01/2024,"-20.55","CARD PURCHASE 4 PINES BREWING","+410.00"
10/01/2024,"-79.00","DIRECT DEBIT TELSTRA","+430.55"
09/01/2024,"+500.00","PAYMENT FROM L NGUYEN","+509.55"
08/01/2024,"-3.40","COFFEE","+9.55"`,
    rows: [
      ["2024-01-11", -20.55, "CARD PURCHASE 4 PINES BREWING"],
      ["2024-01-10", -79, "DIRECT DEBIT TELSTRA"],
      ["2024-01-09", 500, "PAYMENT FROM L NGUYEN"],
      ["2024-01-08", -3.4, "COFFEE"],
    ],
  },
  {
    layout: "OFX 1 and QFX: no closing tags but those of lists",
    text: `OFXHEADER:100
DATA:OFXSGML
VERSION:102

<OFX><BANKMSGSRSV1><STMTTRNRS><STMTRS><CURDEF>USD
<BANKACCTFROM><BANKID>121000248<ACCTID>000123456789<ACCTTYPE>CHECKING</BANKACCTFROM>
<BANKTRANLIST><DTSTART>20240101<DTEND>20240131
<STMTTRN><TRNTYPE>DEBIT<DTPOSTED>20240105120000[-8:PST]<TRNAMT>-20.55<FITID>1<NAME>AT&amp;T WIRELESS<MEMO>BILL
<STMTTRN><TRNTYPE>CREDIT<DTPOSTED>20240108<TRNAMT>+1500.00<FITID>2<NAME>ACME PAYROLL
</BANKTRANLIST></STMTRS></STMTTRNRS></BANKMSGSRSV1></OFX>`,
    rows: [
      ["2024-01-05", -20.55, "AT&T WIRELESS — BILL"],
      ["2024-01-08", 1500, "ACME PAYROLL"],
    ],
  },
  {
    layout: "OFX 2",
    text: `<?xml version="1.0" encoding="UTF-8"?>
<?OFX OFXHEADER="200" VERSION="211"?>
<OFX><CREDITCARDMSGSRSV1><CCSTMTTRNRS><CCSTMTRS><CURDEF>EUR</CURDEF>
<CCACCTFROM><ACCTID>4111</ACCTID></CCACCTFROM><BANKTRANLIST>
<STMTTRN><DTPOSTED>20240215</DTPOSTED><TRNAMT>-1.234,50</TRNAMT><FITID>A</FITID><NAME><![CDATA[Fish & Chips]]></NAME></STMTTRN>
</BANKTRANLIST></CCSTMTRS></CCSTMTTRNRS></CREDITCARDMSGSRSV1></OFX>`,
    rows: [["2024-02-15", -1234.5, "Fish & Chips"]],
  },
  {
    layout: "Mint, with a line break in a note",
    text: `"Date","Description","Original Description","Amount","Transaction Type","Category","Account Name","Labels","Notes"
"4/02/2023","Blue Bottle","SQ *BLUE BOTTLE","1,025.00","debit","Coffee","Checking","tax, trip tax","first
second"
"4/01/2023","Acme","ACME PAYROLL","2500.00","credit","Paycheck","Checking","",""`,
    rows: [
      ["2023-04-02", -1025, "Blue Bottle"],
      ["2023-04-01", 2500, "Acme"],
    ],
  },
  {
    layout: "Monarch",
    text: `Date,Merchant,Category,Account,Original Statement,Notes,Amount,Tags,Owner
2026-05-01,Acme Coffee,Coffee Shops,Checking,ACME COFFEE 001,,-5.25,work,Alex
2026-05-03,Payroll Inc,Paychecks,Checking,,,2500.00,,`,
    rows: [
      ["2026-05-01", -5.25, "ACME COFFEE 001"],
      ["2026-05-03", 2500, "Payroll Inc"],
    ],
  },
];
