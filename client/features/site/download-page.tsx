/*
 * Builds the download page: a headline with the main calls, the list of channels, and a QR code
 * that opens the page on a phone. The recommended channel is worked out anew on each render from
 * the address, the device and what `usePackages` has learned, so it can change while the page is
 * open. The calls, the HarmonyOS note and the badge in the list all follow that one value and
 * therefore agree.
 */
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { docsUrl, siteUrl } from '#client/shell/site-links.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { QrCode } from '#client/ui/qr-code.tsx'
import { DownloadChannelRow } from './download/channel-row.tsx'
import { type DownloadChannel, DownloadChannels, registrationUrl } from './download/channels.ts'
import { type DevicePlatform, detectDevicePlatform } from './download/device.ts'
import { usePackages } from './download/use-packages.ts'
import { Reveal } from './motion/reveal.tsx'
import { LandingNav } from './nav/landing-nav.tsx'
import { seoPresets, useSEO } from './seo.ts'
import { ArrowLink, siteWidth } from './site-frame.tsx'

/**
 * Stands in the QR code and below it as text. It carries no query, so a `platform` in the current
 * address isn't passed on, and the phone is judged by its own user agent.
 */
const pageAddress = siteUrl('website', '/download')

/**
 * Devices that get their own package recommended. On a Mac or a Windows PC registration stays the
 * main call unless the address names a channel. The names are looked up as channel ids, so they
 * have to exist there too.
 */
const detected: readonly DevicePlatform[] = ['ios', 'android']

/**
 * The same link in two weights: with an arrow where it leads, outlined where a download goes
 * before it.
 */
const RegisterButton = ({ isMain = false }: { isMain?: boolean }) => (
  <Button asChild size="lg" variant={isMain ? 'default' : 'outline'}>
    <a href={registrationUrl} data-landing-entry="register">
      免费注册，打开网页版
      {isMain && <ArrowRightIcon aria-hidden />}
    </a>
  </Button>
)

/**
 * With a recommended channel the download leads and registration comes second. Without one
 * registration leads, and the second button jumps to `#channel-list`, which has to stay equal to
 * the id of the list below.
 */
const Calls = ({ recommended }: { recommended: DownloadChannel | undefined }) => (
  <div className="flex flex-wrap gap-2">
    {recommended ? (
      <>
        <Button asChild size="lg">
          <a href={recommended.href} data-landing-entry="download">
            {recommended.actionLabel}
            <ArrowRightIcon aria-hidden />
          </a>
        </Button>
        <RegisterButton />
      </>
    ) : (
      <>
        <RegisterButton isMain />
        <Button asChild size="lg" variant="outline">
          <a href="#channel-list">查看其它端安装包</a>
        </Button>
      </>
    )}
  </div>
)

/**
 * Hidden below the `md` width, as a phone can't scan its own screen.
 */
const PhoneCard = () => (
  <aside className="grid justify-items-center gap-3 self-start rounded-card border bg-sidebar p-5 text-center max-md:hidden">
    <p className="font-medium text-sm">在手机打开这一页</p>
    <QrCode
      text={pageAddress}
      label="用手机相机扫码打开Zelmora 下载页"
      waiting={<span className="m-auto text-muted-foreground text-xs">二维码加载中</span>}
      className="size-42"
    />
    <p className="break-all font-mono text-muted-foreground text-xs">{pageAddress}</p>
  </aside>
)

export default function DownloadPage() {
  useSEO(seoPresets.download)
  // Lets a link choose a channel, as in `/download?platform=windows`. An unknown value matches
  // nothing, and the device decides.
  const [address] = useSearchParams()
  // Passed as an initialiser, so React keeps the first answer and later renders don't detect the
  // device again.
  const [platform] = useState(detectDevicePlatform)
  const packages = usePackages()
  // In order of preference, the address before the device. A missing parameter gives null and an
  // unlisted device false; neither matches a channel id.
  const wanted = [address.get('platform'), detected.includes(platform) && platform]
  // Takes the first wanted channel that isn't known to be missing. With `?platform=windows` on an
  // Android phone Windows is offered first, and Android takes over once the Windows file has
  // answered 404. A package not yet heard of counts as present.
  const recommended = wanted
    .map((id) => DownloadChannels.find((channel) => channel.id === id))
    .find((channel) => channel && !packages[channel.id]?.isMissing)
  // The HarmonyOS note gives way as soon as a channel is recommended. The list finds the
  // recommended row by identity, which works because both come from the same `DownloadChannels`
  // array.
  return (
    <div lang="zh-CN" className="min-h-dvh bg-background pt-14">
      <LandingNav />
      <main>
        <Reveal y={20} className={cn(siteWidth, 'grid gap-5 py-12 md:py-16')}>
          <h1 className="font-semibold text-3xl tracking-tight md:text-[2.75rem] md:leading-tight">下载Zelmora</h1>
          <p className="max-w-2xl text-pretty text-base text-muted-foreground leading-relaxed">
            财务、税务、合同和法务共用一个工作区。网页版功能完整，注册后即可使用；已经开放的客户端都可以在这里下载。
          </p>
          <Calls recommended={recommended} />
          {!recommended && platform === 'harmony' && (
            <p className="text-pretty text-muted-foreground text-sm">
              鸿蒙客户端正在上架准备中；纯血鸿蒙装不了 Android 包，现在请用网页版，功能完全一致。
            </p>
          )}
        </Reveal>
        <section className="border-t py-12 md:py-16">
          <div className={cn(siteWidth, 'grid gap-x-14 gap-y-8 md:grid-cols-[minmax(0,1fr)_15rem]')}>
            <div className="grid min-w-0 gap-5">
              <h2 className="font-semibold text-2xl tracking-tight">获取Zelmora</h2>
              <dl id="channel-list" className="scroll-mt-20">
                {DownloadChannels.map((channel) => (
                  <DownloadChannelRow
                    key={channel.id}
                    channel={channel}
                    known={packages[channel.id]}
                    isRecommended={channel === recommended}
                  />
                ))}
              </dl>
              <p className="text-pretty text-muted-foreground text-sm leading-relaxed">
                鸿蒙客户端和微信小程序暂时没有下载入口，开放后会第一时间出现在本页。打不开的链接，本页不会显示。
              </p>
            </div>
            <PhoneCard />
          </div>
        </section>
      </main>
      <footer className="border-t">
        <div className={cn(siteWidth, 'flex flex-wrap gap-x-8 gap-y-3 py-8')}>
          <ArrowLink href={docsUrl()}>使用文档</ArrowLink>
          <a
            href={docsUrl('/features/download-app.html')}
            className="focus-ring rounded-skeleton font-medium text-primary text-sm"
          >
            查看系统要求 →
          </a>
        </div>
      </footer>
    </div>
  )
}
