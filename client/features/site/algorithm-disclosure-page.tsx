/*
 * Sends the visitor on to the algorithm disclosure in the help centre, with a short notice in the
 * meantime.
 */
import { useEffect } from 'react'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { docsPageUrl, openUrlInPlace } from '#client/shell/site-links.ts'
import { seoPresets, useSEO } from './seo.ts'

/** The help centre holds the one text for all clients. */
export default function AlgorithmDisclosure() {
  const url = docsPageUrl('algorithmDisclosure')
  useSEO(seoPresets.algorithmDisclosure)
  // Runs after the page is drawn; the unchanged url keeps later renders from opening it again.
  useEffect(() => openUrlInPlace(url), [url])
  // The link goes to the same address, for opening it by hand.
  return (
    <main className="mx-auto grid min-h-dvh max-w-lg content-center gap-3 px-page-x text-center">
      <h1 className="font-semibold text-lg">正在打开算法备案公示</h1>
      <p className="text-muted-foreground text-sm">
        算法备案相关信息统一维护在Zelmora帮助中心，避免不同终端出现不一致版本。
      </p>
      <p>
        <ExternalLink href={url} className="focus-ring text-primary text-sm underline-offset-4 hover:underline">
          打开帮助中心中的算法备案公示
        </ExternalLink>
      </p>
    </main>
  )
}
