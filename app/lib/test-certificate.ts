/** For tests of servers on this machine: a certificate for 127.0.0.1, signed with a key made on the spot. */

import { generateKeyPairSync, sign, X509Certificate } from "node:crypto";

/** One value in DER, the encoding of certificates: its tag, its length, its contents. */
function der(tag: number, ...contents: Buffer[]): Buffer {
  const body = Buffer.concat(contents);
  // A body below 128 bytes has its length in one byte. A longer one is preceded by 0x80 plus the
  // number of length bytes: 200 gives 81 c8, and 300 gives 82 01 2c. Two bytes are the most this
  // makes, so a body must stay below 65,536 bytes.
  const size = body.length < 256 ? [body.length] : [body.length >> 8, body.length & 0xff];
  const length = body.length < 128 ? size : [0x80 + size.length, ...size];
  return Buffer.from([tag, ...length, ...body]);
}

const sequence = (...contents: Buffer[]) => der(0x30, ...contents);
/**
 * Holds one byte, and DER integers are signed, so the value must lie between 0 and 127.
 */
const integer = (value: number) => der(0x02, Buffer.of(value));
const objectId = (hex: string) => der(0x06, Buffer.from(hex, "hex"));
const time = (text: string) => der(0x17, Buffer.from(text));

/**
 * Used inside the claims and again beside the signature; X.509 wants both to be the same.
 */
const ECDSA_WITH_SHA256 = sequence(objectId("2a8648ce3d040302"));
const COMMON_NAME = objectId("550403");
const ALTERNATIVE_NAMES = objectId("551d11");

export function makeCertificate(): { key: string; cert: string } {
  const { publicKey, privateKey } = generateKeyPairSync("ec", { namedCurve: "P-256" });
  // Serves as issuer and as subject, which makes the certificate its own issuer.
  const name = sequence(der(0x31, sequence(COMMON_NAME, der(0x0c, Buffer.from("Test")))));
  // Clients that connect by address compare these four raw bytes, not the common name.
  const address = der(0x87, Buffer.of(127, 0, 0, 1));
  // The order of the fields is fixed. The 2 stands for version 3, the one that allows extensions.
  const claims = sequence(
    der(0xa0, integer(2)),
    integer(1),
    ECDSA_WITH_SHA256,
    name,
    sequence(time("200101000000Z"), time("491231000000Z")),
    name,
    publicKey.export({ type: "spki", format: "der" }),
    der(0xa3, sequence(sequence(ALTERNATIVE_NAMES, der(0x04, sequence(address))))),
  );
  // Signs the very bytes that are embedded below. The leading 0 says that no bits of the last byte
  // are unused.
  const signature = der(0x03, Buffer.of(0), sign("sha256", claims, privateKey));
  return {
    key: privateKey.export({ type: "pkcs8", format: "pem" }).toString(),
    cert: new X509Certificate(sequence(claims, ECDSA_WITH_SHA256, signature)).toString(),
  };
}
