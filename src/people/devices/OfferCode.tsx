/*
 * Shows one sign-in offer in two forms, a QR code that carries the claim link and a number to
 * type, each on its own tab. Without an offer both tabs show a spinner, so the layout is in place
 * before the code arrives. CodePanel tells the two cases apart by whether it got children.
 */
import { Tabs } from "radix-ui";
import type { ReactNode } from "react";
import { PageSpinner } from "../../app/ui/settings/PageSpinner.tsx";
import type { SigninOffer } from "../../signin/approve/approvalService.ts";
import { QrCodeImage } from "../../signin/otherDevice/QrCodeImage.tsx";
import { buildSigninClaimLink } from "../../signin/otherDevice/signinLinks.ts";
import { translate } from "../../text/translate.ts";

/** The offer for the new device, to scan or to type. */
export function OfferCode({ offer }: { offer?: SigninOffer }) {
  // The QR tab is only the starting choice; Radix keeps track of the open one. The number is split
  // after three characters for reading, so "123456" shows as "123 456".
  return (
    <Tabs.Root defaultValue="qr">
      <Tabs.List className="segments mx-auto max-w-80 type-label *:h-8 *:flex-1">
        <Tabs.Trigger value="qr">{translate("settings.newDevice.qr")}</Tabs.Trigger>
        <Tabs.Trigger value="number">{translate("settings.newDevice.number")}</Tabs.Trigger>
      </Tabs.List>
      <CodePanel value="qr" hint={translate("settings.newDevice.scanHint")}>
        {offer && (
          <QrCodeImage
            value={buildSigninClaimLink(offer)}
            label={translate("settings.newDevice.qrLabel")}
            testId="new-device-qr"
          />
        )}
      </CodePanel>
      <CodePanel value="number" hint={translate("settings.newDevice.typeHint")}>
        {offer && (
          <p className="text-center font-code text-[40px] font-semibold tracking-widest" data-testid="new-device-code">
            {offer.code.slice(0, 3)} {offer.code.slice(3)}
          </p>
        )}
      </CodePanel>
    </Tabs.Root>
  );
}

function CodePanel({ value, hint, children }: { value: string; hint: string; children: ReactNode }) {
  // Relies on a missing offer giving undefined: ?? would let false through and show an empty
  // panel. The hint waits for the code, as there is nothing to scan or type before.
  return (
    <Tabs.Content value={value} tabIndex={-1}>
      <div className="my-5 grid min-h-60 items-center">{children ?? <PageSpinner />}</div>
      {children && <p className="text-center type-label font-normal text-dimmed">{hint}</p>}
    </Tabs.Content>
  );
}
