/** What an invitation says. Mail programs know no style sheets, so each element carries its own look. */

import type { ReferralInvite } from "@quibra/common";

/**
 * The signs that could open a tag or an entity, or end a double-quoted attribute. The single quote
 * is not among them, so a value may only go into attributes with double quotes.
 */
const ENTITIES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

/**
 * Each value is escaped once, here, before it enters the template. A missing message or link
 * becomes an empty string, and `note && …` then gives that empty string, so its paragraph or
 * button drops out; undefined would be printed as a word.
 */
export function invitationHtml(senderName: string, invite: Partial<ReferralInvite>): string {
  const name = asMarkup(senderName);
  const note = asMarkup(invite.message);
  // A build without a website has nothing that the button could open.
  const link = asMarkup(invite.referralLink);
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"></head>
<body style="margin:0;background:#F4F3EE">
<div style="max-width:480px;margin:0 auto;padding:40px 24px;color:#1C1917;font:15px/1.5 system-ui,-apple-system,'Segoe UI',sans-serif">
<h1 style="margin:0 0 16px;font-size:24px">Your finances, finally organized</h1>
<p>${name} invited you to try <strong>Quibra</strong> — a private, local-first app for tracking and categorizing your spending.</p>
${note && `<p style="font-style:italic;white-space:pre-line">"${note}"</p>`}
<p>No bank login required. Import a CSV from your bank and Quibra automatically categorizes everything.</p>
${link && downloadButton(link)}
<p style="color:#57534E;font-size:13px">Quibra runs 100% on your Mac. Your financial data never leaves your device.</p>
<hr style="margin:24px 0;border:none;border-top:1px solid #D6D3D1">
<p style="color:#57534E;font-size:11px">You received this because ${name} entered your email in Quibra.</p>
</div>
</body>
</html>
`;
}

/**
 * Expects a link that is already escaped, since it goes into `href` as it is.
 */
function downloadButton(link: string): string {
  return `<p style="margin:24px 0"><a href="${link}" style="display:inline-block;padding:12px 24px;border-radius:8px;background:#1C1917;color:#FFFFFF;font-weight:600;text-decoration:none">Download Quibra — Free</a></p>`;
}

/**
 * One pass over the text, so an ampersand that was just written is not escaped again: "A & <B>"
 * becomes "A &amp; &lt;B&gt;". A second call would spoil that. Anything but a string gives an
 * empty one.
 */
function asMarkup(text: unknown): string {
  return typeof text === "string" ? text.replace(/[&<>"]/g, (sign) => ENTITIES[sign] ?? sign) : "";
}
