/**
 * Builds HTML strings to use as editor content, along with one picture they can embed. Small
 * helpers assemble task lists from text, and the two exported bodies are finished when the module
 * loads, so every user shares the same constant strings. The text goes into the markup unescaped,
 * so a new phrase that contains < or & must already be valid HTML.
 */
const HILLS = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="300"><path fill="#dfe9e4" d="M0 0h640v300H0z"/><circle cx="500" cy="84" r="36" fill="#f2cf8b"/><path fill="#9dbfa8" d="M0 190Q130 70 290 180T640 150V300H0z"/><path fill="#4f8570" d="M0 250Q200 170 380 240T640 220V300H0z"/></svg>`;

/**
 * btoa throws on characters above U+00FF, so the drawing must stay free of Chinese text. Base64
 * contains no quotation marks, which lets the address sit inside the double-quoted src and
 * data-image attributes below.
 */
export const EXAMPLE_PICTURE = `data:image/svg+xml;base64,${btoa(HILLS)}`;

/**
 * `more` lands after the paragraph but inside the item, so a list passed there becomes nested.
 * `checked` is written out as the word true or false.
 */
const task = (words: string, checked = false, more = '') =>
  `<li data-type="taskItem" data-checked="${checked}"><p>${words}</p>${more}</li>`;
const tasks = (...items: string[]) => `<ul data-type="taskList">${items.join('')}</ul>`;

export const SHORT_BODY = `<h3>交班</h3><p>細節寫在 <a href="https://example.com/handbook">手冊</a> 裡。</p>${tasks(task('清點零錢', true), task('補上試喝杯'))}`;

/** A body with every kind of block and mark. */
export const EVERY_BLOCK = `
<p>門市的第一週不排業績。你會跟著不同的夥伴站不同的位置，上午在茶席，下午在倉庫，傍晚回到櫃檯。每天離店前，花十分鐘把看到的事寫下來，不必完整，只要是自己的話。</p>
<h2>泡一杯茶給客人之前</h2>
<p>水溫、投茶量與時間都寫在茶席左側的卡片上。比例是 <strong>1 公克茶配 50 毫升水</strong>，第一泡 60 秒，之後每泡加 15 秒。卡片沒有寫到的，先問 <a href="https://example.com/people/chen">陳柏宇</a>，再寫進這一頁。</p>
<blockquote><p>客人說「隨便」的時候，通常是想聽你說說今天的天氣適合喝什麼。</p></blockquote>
${tasks(task('認得架上十二款茶的香氣', true), task('會操作盤點機，能對出差額', true), task('獨立開店與關店各一次', false, '<ul><li><p>鑰匙在店長那裡</p></li></ul>'))}
<p>結帳資料每晚 22:30 自動送出；若畫面停在 <code>SYNC_PENDING</code>，先不要關機。<u>務必</u>留下 <em>Z 報表</em>，<s>不必</s>拍照。</p>
<div data-editor-toc></div>
<h1>倉庫</h1>
<h2>進貨</h2>
<h3>到貨當天的順序</h3>
<ol><li><p>對單</p><ol><li><p>品名與批號</p><ol><li><p>批號印在箱底</p></li></ol></li><li><p>數量</p></li></ol></li><li><p>上架</p><ul><li><p>先進先出</p>${tasks(task('舊批移到前排'))}</li></ul></li></ol>
<table><tr><th>茶款</th><th>水溫</th><th>第一泡</th></tr><tr><td>文山包種</td><td>90 度</td><td>60 秒</td></tr><tr><td>東方美人</td><td>85 度</td><td>45 秒</td></tr></table>
<pre><code class="language-js">// 差額超過一百元就通知店長
const 差額 = rows.reduce((sum, row) => sum + row.amount - row.paid, 0);
if (差額 > 100) notify('店長', \`今天差 \${差額} 元\`);</code></pre>
<hr>
<img src="${EXAMPLE_PICTURE}" alt="清晨的茶園" width="480">
<a data-editor-file href="/storage/7/list.pdf" data-name="春茶進貨單.pdf" data-size="48211" data-mime="application/pdf"></a>
<a data-editor-bookmark href="https://example.com/tea" data-title="認識台灣的八種特色茶" data-description="從發酵與焙火的程度出發，說明每一種茶的產區、香氣與適合的沖泡方式，也整理了門市最常被問到的問題。" data-site="example.com" data-image="${EXAMPLE_PICTURE}"></a>
<p></p>`;
