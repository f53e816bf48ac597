"""Reads and writes PNG files, for the other tools in this folder."""
import struct
import zlib


def unfilter(kind, line, above, channels):
    for i in range(len(line)):
        left = line[i - channels] if i >= channels else 0
        corner = above[i - channels] if i >= channels else 0
        up = above[i]
        nearest = min((abs(up - corner), 0, left), (abs(left - corner), 1, up), (abs(left + up - 2 * corner), 2, corner))[2]
        line[i] = (line[i] + (0, left, up, (left + up) // 2, nearest)[kind]) & 255
    return line


def read_png(data):
    """Returns the rows of a picture, with three bytes for each pixel."""
    at, packed, channels, width = 8, b"", 4, 0
    while at < len(data):
        length, kind = struct.unpack(">I4s", data[at:at + 8])
        chunk = data[at + 8:at + 8 + length]
        if kind == b"IHDR":
            width, channels = struct.unpack(">I", chunk[:4])[0], {2: 3, 6: 4}[chunk[9]]
        if kind == b"IDAT":
            packed += chunk
        at += 12 + length
    raw, stride, rows = zlib.decompress(packed), width * channels + 1, []
    for start in range(0, len(raw), stride):
        above = rows[-1] if rows else bytes(stride - 1)
        rows.append(unfilter(raw[start], bytearray(raw[start + 1:start + stride]), above, channels))
    return [b"".join(bytes(row[i:i + 3]) for i in range(0, len(row), channels)) for row in rows]


def write_png(path, rows, channels=3):
    """Writes a picture. channels is the number of bytes per pixel: 2 for grey with alpha, 3 for colours, 4 for colours with alpha."""
    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    lines = b"".join(b"\1" + row[:channels] + bytes((b - a) & 255 for a, b in zip(row, row[channels:])) for row in rows)
    header = struct.pack(">IIBBBBB", len(rows[0]) // channels, len(rows), 8, {2: 4, 3: 2, 4: 6}[channels], 0, 0, 0)
    with open(path, "wb") as file:
        file.write(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", header) + chunk(b"IDAT", zlib.compress(lines, 9)) + chunk(b"IEND", b""))
